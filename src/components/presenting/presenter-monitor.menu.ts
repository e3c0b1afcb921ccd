/*
 * Lists the presented passage as one button for each verse, marks the verse on the wall and keeps
 * it in view. What is presented is held by LivePresentation: the template reads it from there, and
 * taps on a verse or on the stop button call back into it. The marked button is found by its class
 * in the DOM, so scrolling has to wait until a render has set that class. It is repeated when a
 * menu is about to open.
 */
import { afterRenderEffect, Component, computed, ElementRef, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TextStyle } from '../category/read/text-style';
import { MenuHeader } from '../menu-header';
import { SideMenu } from '../navigation/side-menu';
import { SafeHtmlPipe } from '../safe-html.pipe';
import { ControlNamePipe, TextPipe } from '../text.pipe';
import { LivePresentation } from './live-presentation';

/** The whole text around what is on the wall; a tap puts another verse there. */
@Component({
  selector: 'presenter-monitor-menu',
  host: { '(document:ionWillOpen)': 'reveal()' },
  imports: [ControlNamePipe, IonButton, IonContent, IonFooter, IonIcon, MenuHeader, SafeHtmlPipe, TextPipe],
  template: `
    <menu-header [title]="title()">
      @if (live.passage()) {
        <ion-button [attr.aria-label]="'openText' | controlName" (click)="open()">
          <ion-icon slot="icon-only" name="eye" aria-hidden="true" />
        </ion-button>
      }
    </menu-header>
    <ion-content [style.font-size.px]="fontSize()">
      @for (verse of live.passage()?.verses; track verse[0]) {
        <button
          type="button"
          dir="auto"
          [class.presenting]="verse[0] === live.presenterVerseNumber()"
          [class.behind]="live.behind()"
          [innerHTML]="verse[1] | safeHtml"
          (click)="live.presenterPush(verse[0])"
        ></button>
      }
    </ion-content>
    @if (live.presenterLive()) {
      <ion-footer>
        <button type="button" class="command main" (click)="live.stopPresenter()">
          {{ 'PRESENTER_MONITOR_MENU_STOP' | text }}
        </button>
      </ion-footer>
    }
  `,
  styles: `
    ion-content button {
      display: block;
      width: 100%;
      padding: 0.35em 18px;
      border: 0;
      border-inline-start: 4px solid transparent;
      background: none;
      color: inherit;
      font: inherit;
      line-height: 1.5;
      text-align: start;
      cursor: pointer;
    }
    ion-content .presenting {
      border-color: var(--accent);
      background: var(--chosen);
      /* The verses that may be next are in view too. */
      scroll-margin-block: 15vh 40vh;
    }
    /* Not on every wall yet */
    ion-content .presenting.behind {
      border-inline-start-style: dashed;
      background: none;
    }
    ion-content ::ng-deep p {
      margin: 0;
    }
    ion-content ::ng-deep pn {
      font-weight: 600;
    }
    ion-content ::ng-deep :is(s, f) {
      display: none;
    }
    ion-content ::ng-deep u {
      text-decoration: none;
    }
    ion-footer {
      padding: 10px 16px calc(10px + var(--ion-safe-area-bottom));
      background: var(--bar);
    }
    .command {
      width: 100%;
    }
  `,
})
export class PresenterMonitorMenu {
  protected readonly live = inject(LivePresentation);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly menu = inject(SideMenu);
  protected readonly fontSize = new TextStyle().fontSize;
  /** A chapter with the verse on the wall. */
  protected readonly title = computed(() => {
    const passage = this.live.passage();
    // The title "John 3" with verse 16 gives "John 3:16". Other sections show their title alone,
    // and without a passage the header is empty.
    return passage?.section === 'bible' ? `${passage.title}:${passage.verse}` : (passage?.title ?? '');
  });

  constructor() {
    // Runs after the DOM is updated, so the class "presenting" is already on the new verse; an
    // ordinary effect could still find the old one. Reading the passage and the verse number here
    // is what makes it run again when they change.
    afterRenderEffect(() => {
      // The comparison with undefined lets a verse numbered 0 be revealed too.
      if (this.live.passage() && this.live.presenterVerseNumber() !== undefined) this.reveal();
    });
  }

  /** Whoever drives, the verse on the wall is in view; a closed menu can't scroll. */
  protected reveal(): void {
    // With "nearest" nothing moves while the verse and its scroll margins, 15vh before and 40vh
    // after, are in view. When no verse is marked, the query gives null and the call is skipped.
    this.host.querySelector('.presenting')?.scrollIntoView({ block: 'nearest' });
  }

  protected async open(): Promise<void> {
    // Awaited, so that going to the full text begins only once the closing has finished.
    await this.menu.close();
    await this.live.goToFullContent();
  }
}
