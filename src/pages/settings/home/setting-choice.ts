import { Component, input, output } from '@angular/core';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { TextPipe } from '../../../components/text.pipe';

export interface Choice<T> {
  value: T;
  text: string;
}

/** A setting with a few values to choose from, named by what stands over it. */
@Component({
  selector: 'setting-choice',
  imports: [IonSelect, IonSelectOption, TextPipe],
  template: `
    <ion-select
      [attr.aria-label]="label() | text"
      [value]="value()"
      [okText]="'GENERAL_OK' | text"
      [cancelText]="'GENERAL_CANCEL' | text"
      (ionChange)="chosen.emit($event.detail.value)"
    >
      <!-- The select shows new words only for new options. -->
      @for (choice of choices(); track choice.text) {
        <ion-select-option [value]="choice.value">{{ choice.text }}</ion-select-option>
      }
    </ion-select>
  `,
  styles: `
    :host {
      flex: 1;
    }
  `,
})
export class SettingChoice<T> {
  /** Key of the heading above. */
  readonly label = input.required<string>();
  readonly choices = input.required<readonly Choice<T>[]>();
  readonly value = input.required<T>();
  readonly chosen = output<T>();
}
