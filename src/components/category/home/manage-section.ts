import { Component, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { ModuleFlag } from '../../module-flag';
import { SafeHtmlPipe } from '../../safe-html.pipe';
import { ControlNamePipe, TextPipe } from '../../text.pipe';
import type { CategoryHomePage } from './category-home-page';

/** The installed modules of a category, and those that can be downloaded. */
@Component({
  selector: 'manage-section',
  host: { class: 'settings' },
  imports: [
    ControlNamePipe,
    IonButton,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    IonSpinner,
    ModuleFlag,
    SafeHtmlPipe,
    TextPipe,
  ],
  templateUrl: './manage-section.html',
  styleUrl: './manage-section.css',
})
export class ManageSection {
  readonly page = input.required<CategoryHomePage<any, any>>();
}
