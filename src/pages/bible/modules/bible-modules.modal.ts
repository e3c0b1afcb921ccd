import { Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { DialogHeader } from '../../../components/dialog-header';
import { ModuleLabel } from '../../../components/module-label';
import { Dialog } from '../../../components/navigation/dialogs';
import type { ModuleRecord } from '../../../content/module-record';

/** Chooses one of the given Bibles; the dialog gives its id. */
@Component({
  selector: 'page-bible-modules',
  host: { class: 'ion-page' },
  imports: [DialogHeader, IonContent, IonItem, IonList, ModuleLabel],
  template: `
    <dialog-header titleKey="BIBLE_HOME_MODULES_TITLE" />
    <ion-content>
      <ion-list>
        @for (module of modules; track module.id) {
          <ion-item button [detail]="false" (click)="dialog.close(module.id)">
            <module-label [module]="module" />
          </ion-item>
        }
      </ion-list>
    </ion-content>
  `,
})
export class BibleModulesModal {
  protected readonly dialog = inject(Dialog);
  protected readonly modules: readonly ModuleRecord[] = this.dialog.params['modules'];
}
