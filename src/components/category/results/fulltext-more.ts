/*
 * Offers two fixed choices and, if the opener passes a subject for it, a radio group for the
 * length of the previews. The parameters are read once, when the popover is created. A change of
 * the radio group goes straight into the opener's subject, so nothing has to be handed back on
 * closing for it.
 */
import { Component, inject } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonItemDivider } from '@ionic/angular/ion-item-divider';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import type { Subject } from 'rxjs';
import type { PreviewMode } from '../../../services/home';
import { ChoiceList } from '../../choice-list';
import { Dialog } from '../../navigation/dialogs';
import { TextPipe } from '../../text.pipe';

/** The actions of a page of results; also how long its texts are, where they can be shown shortened. */
@Component({
  selector: 'page-popover-more',
  imports: [ChoiceList, IonItem, IonItemDivider, IonRadio, IonRadioGroup, TextPipe],
  template: `
    <choice-list [choices]="choices">
      @if (togglePreviewMode; as mode) {
        <ion-item-divider>{{ 'FULLTEXT_PREVIEW_MODE' | text }}</ion-item-divider>
        <ion-radio-group [value]="previewMode" (ionChange)="mode.next($event.detail.value)">
          <ion-item>
            <ion-radio value="ellipse">{{ 'FULLTEXT_DISPLAY_ELLIPSED_RESULT_PREVIEWS' | text }}</ion-radio>
          </ion-item>
          <ion-item>
            <ion-radio value="full">{{ 'FULLTEXT_DISPLAY_FULL_RESULT_PREVIEWS' | text }}</ion-radio>
          </ion-item>
        </ion-radio-group>
      }
    </choice-list>
  `,
})
export class FulltextMorePopoverPage {
  private readonly params = inject(Dialog).params;
  /**
   * Sets only which radio is on at first; it isn't updated when the subject emits.
   */
  protected readonly previewMode: PreviewMode = this.params['previewMode'];
  /**
   * Without it the template leaves out the whole radio group. The radio's value is passed on as it
   * is, so the values in the template must be valid preview modes.
   */
  protected readonly togglePreviewMode: Subject<PreviewMode> | undefined = this.params['togglePreviewMode'];
  protected readonly choices = [
    { value: 'sorting', icon: 'general-sort', label: 'GENERAL_SORTING' },
    { value: 'settings-textsettings', icon: 'txt-fontsize', label: 'READ_MORE_TEXT_SETTINGS' },
  ];
}
