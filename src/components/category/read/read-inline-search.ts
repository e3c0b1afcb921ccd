import { type AfterViewInit, Component, ElementRef, input, output, viewChild } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { ControlNamePipe, TextPipe } from '../../text.pipe';

/** Takes the place of the title while the reader searches in the open text. */
@Component({
  selector: 'read-inline-search',
  imports: [ControlNamePipe, IonButton, IonButtons, IonIcon, IonToolbar, TextPipe],
  template: `
    <ion-toolbar>
      <ion-buttons slot="start">
        <ion-button [attr.aria-label]="'close' | controlName" (click)="toggleSearch.emit()">
          <ion-icon slot="icon-only" name="general-close" aria-hidden="true" />
        </ion-button>
      </ion-buttons>
      <input
        #searchBar
        type="search"
        maxlength="1000"
        class="field"
        autocomplete="off"
        enterkeyhint="search"
        [attr.aria-label]="'GENERAL_SEARCH' | text"
        [placeholder]="'GENERAL_SEARCH' | text"
        [value]="searchQueryText()"
        (input)="searchCurrentEntry.emit(searchBar.value)"
        (keydown.enter)="nextSearchResult.emit()"
        (keydown.shift.enter)="previousSearchResult.emit()"
        (keydown.escape)="toggleSearch.emit()"
      />
      <ion-buttons slot="end">
        <ion-button [attr.aria-label]="'previousHit' | controlName" (click)="previousSearchResult.emit()">
          <ion-icon slot="icon-only" name="general-arrow-left" aria-hidden="true" />
        </ion-button>
        <ion-button [attr.aria-label]="'nextHit' | controlName" (click)="nextSearchResult.emit()">
          <ion-icon slot="icon-only" name="general-arrow-right" aria-hidden="true" />
        </ion-button>
      </ion-buttons>
    </ion-toolbar>
  `,
  styles: `
    :host ion-toolbar {
      --min-height: 44px;
      --padding-top: 0;
      --padding-bottom: 0;
    }
    ion-toolbar > .field {
      width: 100%;
      height: 36px;
      margin: 0 auto;
    }
  `,
})
export class ReadInlineSearchComponent implements AfterViewInit {
  readonly searchQueryText = input.required<string>();
  readonly toggleSearch = output();
  /** With every change of the text. */
  readonly searchCurrentEntry = output<string>();
  readonly previousSearchResult = output();
  readonly nextSearchResult = output();
  private readonly searchBar = viewChild.required<ElementRef<HTMLInputElement>>('searchBar');

  ngAfterViewInit(): void {
    const focus = () => setTimeout(() => this.searchBar().nativeElement.focus());
    // The menu that opened the bar keeps the focus until it has gone.
    const menu = document.querySelector('ion-popover');
    if (menu) menu.addEventListener('didDismiss', focus, { once: true });
    else focus();
  }
}
