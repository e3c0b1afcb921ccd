import { Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TextStyle } from '../../../../components/category/read/text-style';
import { MenuHeader } from '../../../../components/menu-header';
import { SafeHtmlPipe } from '../../../../components/safe-html.pipe';
import { TextPipe } from '../../../../components/text.pipe';
import { NoteOutline } from '../note-outline';

/** The headings of the open note. */
@Component({
  selector: 'notes-sections-menu',
  host: { class: 'ion-page' },
  imports: [IonContent, IonIcon, MenuHeader, SafeHtmlPipe, TextPipe],
  template: `
    <menu-header [title]="'NOTES_EDIT_SECTIONS' | text" />
    <ion-content class="paper">
      <ul class="entries column" [style.font-size.px]="fontSize()">
        @for (section of outline.sections(); track $index) {
          <li>
            <button type="button" class="entry" (click)="outline.scrollToHeading($index)">
              <span class="title" [innerHTML]="section | safeHtml"></span>
            </button>
          </li>
        } @empty {
          <li class="empty">
            <ion-icon name="header-burger" aria-hidden="true" />
            <p>{{ 'NOTES_EDIT_NO_SECTIONS' | text }}</p>
          </li>
        }
      </ul>
    </ion-content>
  `,
  styles: `
    .entry {
      font-size: inherit;
    }
  `,
})
export class NotesSectionsMenu {
  protected readonly outline = inject(NoteOutline);
  protected readonly fontSize = new TextStyle().fontSize;
}
