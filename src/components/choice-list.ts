import { Component, inject, input } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { Dialog } from './navigation/dialogs';
import { TextPipe } from './text.pipe';

export interface PopoverChoice {
  /** What the popover gives when it is chosen. */
  value: string;
  icon?: string;
  /** Key of its text. */
  label: string;
}

/** The whole of a popover that offers a few things to do. */
@Component({
  selector: 'choice-list',
  imports: [IonContent, IonIcon, IonItem, IonLabel, IonList, TextPipe],
  template: `
    <ion-content>
      <ion-list lines="full">
        @for (choice of choices(); track choice.value) {
          <ion-item button [detail]="false" (click)="dialog.close(choice.value)">
            @if (choice.icon) {
              <ion-icon slot="start" [name]="choice.icon" aria-hidden="true" />
            }
            <ion-label>{{ choice.label | text }}</ion-label>
          </ion-item>
        }
      </ion-list>
    </ion-content>
  `,
})
export class ChoiceList {
  protected readonly dialog = inject(Dialog);
  readonly choices = input.required<readonly PopoverChoice[]>();
}
