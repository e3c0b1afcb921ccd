import { Component, input } from '@angular/core';
import { IonButton, IonIcon, IonItem, IonLabel, IonList, IonSpinner } from '@ionic/angular';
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
