import { Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { Dialog } from '../../../../components/navigation/dialogs';
import { TextPipe } from '../../../../components/text.pipe';

/** Whether a chapter leads to its verses first. It gives the new choice. */
@Component({
  selector: 'page-popover-chapters',
  imports: [IonContent, IonItem, IonLabel, IonList, TextPipe],
  template: `
    <ion-content>
      <ion-list lines="none">
        <ion-item button [detail]="false" (click)="dialog.close({ verses: !verses })">
          <ion-label class="ion-text-wrap">
            {{ 'BIBLE_CHAPTERS_SETTINGS_' + (verses ? 'DISABLE_VERSES' : 'ENABLE_VERSES') | text }}
          </ion-label>
        </ion-item>
      </ion-list>
    </ion-content>
  `,
})
export class BibleChaptersPopoverPage {
  protected readonly dialog = inject(Dialog);
  protected readonly verses = Boolean(this.dialog.params['verses']);
}
