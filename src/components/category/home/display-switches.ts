import { Component, inject, input } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { Dialog } from '../../navigation/dialogs';
import { TextPipe } from '../../text.pipe';

export interface DisplaySwitch {
  name: string;
  on: boolean;
  /** Key of what a tap on it does. */
  label: string;
}

/** How a home page shows its entries. The popover that holds it gives the one that was switched, as `{ name: on }`. */
@Component({
  selector: 'display-switches',
  imports: [IonContent, IonItem, IonLabel, IonList, TextPipe],
  template: `
    <ion-content>
      <ion-list lines="full">
        @for (item of switches(); track item.name) {
          <ion-item button [detail]="false" (click)="toggle(item)">
            <ion-label class="ion-text-wrap">{{ item.label | text }}</ion-label>
          </ion-item>
        }
      </ion-list>
    </ion-content>
  `,
})
export class DisplaySwitches {
  private readonly dialog = inject(Dialog);
  readonly switches = input.required<readonly DisplaySwitch[]>();

  protected toggle({ name, on }: DisplaySwitch): void {
    void this.dialog.close({ [name]: !on });
  }
}

export const newEntriesSwitch = (on: boolean): DisplaySwitch => ({
  name: 'new',
  on,
  label: on ? 'HOME_POPOVER_HIDE_NEW_ENTRIES' : 'HOME_POPOVER_SHOW_NEW_ENTRIES',
});
