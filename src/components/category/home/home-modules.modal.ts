import { Component, inject, input } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import type { ModuleRecord } from '../../../content/module-record';
import { BrowserService } from '../../../services/browser';
import { DialogHeader } from '../../dialog-header';
import { ModuleLabel } from '../../module-label';
import { Dialog } from '../../navigation/dialogs';
import { TextPipe } from '../../text.pipe';

/**
 * Chooses the module that a category's home page shows. The dialog gives the module's id, also that of the active one, or
 * "manage". A category's own dialog holds this one with its texts.
 */
@Component({
  selector: 'home-modules',
  host: { class: 'ion-page' },
  imports: [
    DialogHeader,
    IonContent,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    IonRadio,
    IonRadioGroup,
    ModuleLabel,
    TextPipe,
  ],
  template: `
    <dialog-header [titleKey]="titleKey()" />
    <ion-content>
      <ion-list>
        <ion-radio-group [value]="activeModuleId">
          @for (module of modules; track module.id) {
            <ion-item button [detail]="false" (click)="dialog.close(module.id)">
              <ion-radio [value]="module.id"><module-label [module]="module" /></ion-radio>
            </ion-item>
          }
        </ion-radio-group>
        @if (!browser) {
          <ion-item button detail lines="none" (click)="dialog.close('manage')">
            <ion-icon slot="start" name="settings-content" color="primary" aria-hidden="true" />
            <ion-label>{{ manageKey() | text }}</ion-label>
          </ion-item>
        }
      </ion-list>
    </ion-content>
  `,
})
export class HomeModulesModalBase {
  protected readonly dialog = inject(Dialog);
  protected readonly browser = inject(BrowserService).browser;
  readonly titleKey = input.required<string>();
  readonly manageKey = input.required<string>();
  protected readonly activeModuleId: number | undefined = this.dialog.params['activeModuleId'];
  protected readonly modules: readonly ModuleRecord[] = this.dialog.params['modules'];
}
