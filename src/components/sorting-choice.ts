/*
 * Shows the possible orders of a list as radio buttons and reports the one that is tapped. It
 * holds no choice of its own: a tap only emits the mode, and the tick moves when the parent passes
 * in a new chosen value. The type parameter ties inputs and output together, so a parent with its
 * own set of modes gets one of those back.
 */
import { Component, input, output } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { BackButton } from './back-button';
import { TextPipe } from './text.pipe';

/**
 * The mode identifies a row: it is the key by which the list is tracked and is compared with the
 * chosen one, so it must be unique within a list.
 */
export interface Sorting<Mode extends string = string> {
  mode: Mode;
  /** The same in every language, such as "A-Z". */
  label: string;
  /** Key of its long name. */
  text: string;
}

/** The screen of a dialog on which the order of a list is chosen. */
@Component({
  selector: 'sorting-choice',
  host: { class: 'ion-page' },
  imports: [BackButton, IonContent, IonHeader, IonIcon, IonTitle, IonToolbar, TextPipe],
  template: `
    <ion-header>
      <ion-toolbar>
        <back-button />
        <ion-title>{{ 'SORTING' | text }}</ion-title>
      </ion-toolbar>
    </ion-header>
    <ion-content class="paper">
      <ul class="entries column" role="radiogroup">
        @for (sorting of sortings(); track sorting.mode) {
          <li>
            <button
              type="button"
              class="entry"
              role="radio"
              [attr.aria-checked]="sorting.mode === chosen()"
              (click)="picked.emit(sorting.mode)"
            >
              <em>{{ sorting.label }}</em>
              <span class="title">{{ sorting.text | text }}</span>
              @if (sorting.mode === chosen()) {
                <ion-icon name="header-tick" color="primary" aria-hidden="true" />
              }
            </button>
          </li>
        }
      </ul>
    </ion-content>
  `,
  styles: `
    em {
      min-width: 2.2em;
    }
  `,
})
export class SortingChoice<Mode extends string> {
  /**
   * Rows appear in the order of this array.
   */
  readonly sortings = input.required<readonly Sorting<Mode>[]>();
  /**
   * Has to be bound, but may be undefined; then no row is ticked.
   */
  readonly chosen = input.required<Mode | undefined>();
  /**
   * Also emits when the row that is already chosen is tapped.
   */
  readonly picked = output<Mode>();
}
