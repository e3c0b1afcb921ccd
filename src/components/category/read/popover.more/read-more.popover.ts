import { Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { Dialog } from '../../../navigation/dialogs';
import { TextPipe } from '../../../text.pipe';

/** The actions of a read page that have no button of their own. It gives the chosen one; the page acts. */
@Component({
  selector: 'page-popover-more',
  imports: [IonContent, IonIcon, IonItem, IonLabel, IonList, TextPipe],
  template: `
    <ion-content>
      <ion-list lines="full">
        @for (item of items; track item.value) {
          <ion-item button [detail]="item.leadsOn" (click)="close(item.value)">
            <ion-icon slot="start" [name]="item.icon" aria-hidden="true" />
            <ion-label>{{ item.label | text }}</ion-label>
          </ion-item>
        }
      </ion-list>
    </ion-content>
  `,
})
export class ReadMorePopoverPage {
  private readonly dialog = inject(Dialog);
  private readonly params = this.dialog.params;

  protected readonly items = [
    {
      value: 'read',
      icon: 'heart',
      label: this.params['inRead'] ? 'GENERAL_REMOVE_FROM_READ' : 'GENERAL_ADD_TO_READ',
      leadsOn: false,
    },
    { value: 'search', icon: 'search', label: 'GENERAL_SEARCH', leadsOn: false },
    { value: 'select', icon: 'list', label: 'READ_MORE_SELECT', leadsOn: true },
    {
      value: 'fullscreen',
      icon: 'header-fullscreen',
      label: this.params['fullscreenMode'] ? 'READ_MORE_DISABLE_FULLSCREEN_MODE' : 'READ_MORE_ENABLE_FULLSCREEN_MODE',
      leadsOn: false,
    },
  ];

  protected close(value: string): void {
    void this.dialog.close(value);
  }
}
