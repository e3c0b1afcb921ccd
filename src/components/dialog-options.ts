import { Component, input, output } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { DialogHeader } from './dialog-header';
import { TextPipe } from './text.pipe';

export interface DialogOption<Name extends string = string> {
  name: Name;
  icon: string;
  /** Key of its text. */
  label: string;
  /** What is chosen now, where the option leads on to a choice. */
  chosen?: string;
  disabled?: boolean;
  /** Deletes something. */
  danger?: boolean;
}

/** The first screen of a dialog that offers what can be done with a whole list. */
@Component({
  selector: 'dialog-options',
  host: { class: 'ion-page' },
  imports: [DialogHeader, IonContent, IonIcon, TextPipe],
  template: `
    <dialog-header [titleKey]="titleKey()" />
    <ion-content class="paper">
      <ul class="entries column">
        @for (option of options(); track option.name) {
          <li>
            <button
              type="button"
              class="entry"
              [class.danger]="option.danger"
              [disabled]="option.disabled"
              (click)="picked.emit(option.name)"
            >
              <ion-icon [name]="option.icon" aria-hidden="true" />
              <span class="title">{{ option.label | text }}</span>
              @if (option.chosen) {
                <em>{{ option.chosen }}</em>
                <ion-icon class="onward" name="general-arrow-right" aria-hidden="true" />
              }
            </button>
          </li>
        }
      </ul>
    </ion-content>
  `,
  styles: `
    .entry:disabled {
      opacity: 0.45;
      cursor: default;
    }
    .danger > ion-icon {
      color: var(--danger);
    }
  `,
})
export class DialogOptions<Name extends string> {
  readonly titleKey = input.required<string>();
  readonly options = input.required<readonly DialogOption<Name>[]>();
  readonly picked = output<Name>();
}
