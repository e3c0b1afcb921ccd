import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import type { ModuleRecord } from '../../../content/module-record';
import { BrowserService } from '../../../services/browser';
import type { CategoryKey } from '../../../services/content-address';
import { DialogHeader } from '../../dialog-header';
import { ModulePicker } from '../../module-picker';
import { Dialog } from '../../navigation/dialogs';
import { TextPipe } from '../../text.pipe';

/**
 * Chooses the module that a category's home page shows. The dialog gives the module's id, also that of the active one, or
 * "manage".
 */
@Component({
  selector: 'page-home-modules',
  host: { class: 'ion-page low' },
  imports: [DialogHeader, IonButton, IonContent, IonIcon, ModulePicker, TextPipe],
  template: `
    <dialog-header [titleKey]="keys + '_TITLE'" />
    <ion-content>
      <module-picker [modules]="modules" [activeModuleId]="activeModuleId" (picked)="dialog.close($event)" />
      @if (!browser) {
        <ion-button class="manage" fill="clear" (click)="dialog.close('manage')">
          <ion-icon slot="start" name="settings-content" aria-hidden="true" />
          {{ keys + '_MANAGE' | text }}
        </ion-button>
      }
    </ion-content>
  `,
  styles: `
    .manage {
      min-height: 48px;
      margin: 8px;
    }
  `,
})
export class HomeModulesModal {
  protected readonly dialog = inject(Dialog);
  protected readonly browser = inject(BrowserService).browser;
  protected readonly keys = `${(this.dialog.params['category'] as CategoryKey).toUpperCase()}_HOME_MODULES`;
  protected readonly activeModuleId: number | undefined = this.dialog.params['activeModuleId'];
  protected readonly modules: readonly ModuleRecord[] = this.dialog.params['modules'];
}
