import { Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { Dialog } from '../../../../navigation/dialogs';
import { TextPipe } from '../../../../text.pipe';

/** Which verses to select. */
@Component({
  selector: 'page-popover-select',
  imports: [IonContent, IonItem, IonLabel, IonList, TextPipe],
  template: `
    <ion-content>
      <ion-list lines="full">
        <ion-item button [detail]="false" (click)="close('all')">
          <ion-label class="ion-text-wrap">{{ 'READ_MORE_SELECT_ALL' | text }}</ion-label>
        </ion-item>
        <ion-item button [detail]="false" (click)="close('user-content')">
          <ion-label class="ion-text-wrap">{{ 'READ_MORE_SELECT_ALL_USER_CONTENT' | text }}</ion-label>
        </ion-item>
        <ion-item button [detail]="false" [disabled]="!selected" (click)="close('between-selected')">
          <ion-label class="ion-text-wrap">{{ 'READ_MORE_SELECT_ALL_BETWEEN_SELECTED' | text }}</ion-label>
        </ion-item>
      </ion-list>
    </ion-content>
  `,
})
export class ReadSelectPopoverPage {
  private readonly dialog = inject(Dialog);
  /** More than one verse is selected. */
  protected readonly selected = Boolean(this.dialog.params['selected']);

  protected close(value: string): void {
    void this.dialog.close(value);
  }
}
