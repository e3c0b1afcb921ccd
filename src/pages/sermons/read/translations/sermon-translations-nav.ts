/*
 * Wraps the choice of translations in a dialog with a header. The choice gets the sermon service
 * itself to work with, so nothing is handed back on closing.
 */
import { Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslationChoice } from '../../../../components/category/beside/translation-choice';
import { DialogHeader } from '../../../../components/dialog-header';
import { Dialog } from '../../../../components/navigation/dialogs';
import type { ModuleRecord } from '../../../../content/module-record';
import { SermonService } from '../../../../content/sermons/sermon-service';

/** The languages in which paragraphs are compared. */
@Component({
  selector: 'sermon-translations-nav',
  host: { class: 'ion-page' },
  imports: [DialogHeader, IonContent, TranslationChoice],
  template: `
    <dialog-header titleKey="READ_MODULES_CHOOSE_TRANSLATIONS" />
    <ion-content class="paper"><translation-choice [service]="service" [all]="modules" /></ion-content>
  `,
})
export class SermonTranslationsNav {
  protected readonly service = inject(SermonService);
  /**
   * Loaded by the page before it opens the dialog, so the list is there from the start and needs
   * no loading state.
   */
  protected readonly modules: readonly ModuleRecord[] = inject(Dialog).params['modules'];
}
