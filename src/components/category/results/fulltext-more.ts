import { Component, inject, input } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonItemDivider } from '@ionic/angular/ion-item-divider';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import type { Subject } from 'rxjs';
import type { PreviewMode } from '../../../services/home';
import { Dialog } from '../../navigation/dialogs';
import { TextPipe } from '../../text.pipe';

/**
 * The actions of a page of results. It gives the chosen one; the page acts. A category's own popover holds this one, with
 * its service when its texts can be shown shortened.
 */
@Component({
  selector: 'fulltext-more',
  imports: [IonContent, IonIcon, IonItem, IonItemDivider, IonLabel, IonList, IonRadio, IonRadioGroup, TextPipe],
  template: `
    <ion-content>
      <ion-list lines="full">
        <ion-item button [detail]="false" (click)="close('sorting')">
          <ion-icon slot="start" name="general-sort" aria-hidden="true" />
          <ion-label>{{ 'GENERAL_SORTING' | text }}</ion-label>
        </ion-item>
        <ion-item button [detail]="false" (click)="close('settings-textsettings')">
          <ion-icon slot="start" name="txt-fontsize" aria-hidden="true" />
          <ion-label>{{ 'READ_MORE_TEXT_SETTINGS' | text }}</ion-label>
        </ion-item>
        @if (categoryService(); as service) {
          <ion-item-divider>{{ 'FULLTEXT_PREVIEW_MODE' | text }}</ion-item-divider>
          <ion-radio-group [value]="previewMode" (ionChange)="service.togglePreviewMode.next($event.detail.value)">
            <ion-item>
              <ion-radio value="ellipse">{{ 'FULLTEXT_DISPLAY_ELLIPSED_RESULT_PREVIEWS' | text }}</ion-radio>
            </ion-item>
            <ion-item>
              <ion-radio value="full">{{ 'FULLTEXT_DISPLAY_FULL_RESULT_PREVIEWS' | text }}</ion-radio>
            </ion-item>
          </ion-radio-group>
        }
      </ion-list>
    </ion-content>
  `,
})
export class CategoryFulltextMorePopoverPage {
  private readonly dialog = inject(Dialog);
  readonly categoryService = input<{ readonly togglePreviewMode: Subject<PreviewMode> }>();
  protected readonly previewMode: PreviewMode = this.dialog.params['previewMode'];

  protected close(value: string): void {
    void this.dialog.close(value);
  }
}
