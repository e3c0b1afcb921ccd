import { Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { DialogHeader } from '../../../components/dialog-header';
import { ModulePicker } from '../../../components/module-picker';
import { Dialog } from '../../../components/navigation/dialogs';
import type { ModuleRecord } from '../../../content/module-record';

/** Chooses one of the given Bibles; the dialog gives its id. */
@Component({
  selector: 'page-bible-modules',
  host: { class: 'ion-page low' },
  imports: [DialogHeader, IonContent, ModulePicker],
  template: `
    <dialog-header titleKey="BIBLE_HOME_MODULES_TITLE" />
    <ion-content>
      <module-picker [modules]="modules" (picked)="dialog.close($event)" />
    </ion-content>
  `,
})
export class BibleModulesModal {
  protected readonly dialog = inject(Dialog);
  protected readonly modules: readonly ModuleRecord[] = this.dialog.params['modules'];
}
