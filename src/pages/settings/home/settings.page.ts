import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import type { PageName } from '../../../components/navigation/pages';
import { Screen } from '../../../components/navigation/screen';
import { TabSet } from '../../../components/navigation/tab-set';
import { ControlNamePipe, TextPipe } from '../../../components/text.pipe';
import { SettingsService } from '../../../services/settings';

interface Area {
  title: string;
  icon: string;
  page: PageName;
}

/** The areas of the settings; its first button leads back to the tab from which they were opened. */
@Component({
  selector: 'page-settings',
  imports: [
    ControlNamePipe,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    IonTitle,
    IonToolbar,
    TextPipe,
  ],
  host: { class: 'ion-page' },
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-buttons slot="start">
          <ion-button (click)="backToTab()" [attr.aria-label]="'back' | controlName">
            <ion-icon slot="icon-only" name="general-arrow-left" aria-hidden="true" />
          </ion-button>
        </ion-buttons>
        <ion-title>{{ 'SECTION_SETTINGS' | text }}</ion-title>
      </ion-toolbar>
    </ion-header>
    <ion-content class="settings">
      <ion-list [inset]="true">
        @for (area of areas; track area.page) {
          <ion-item button detail (click)="screen.push(area.page)">
            <ion-icon slot="start" [name]="area.icon" aria-hidden="true" />
            <ion-label>{{ area.title | text }}</ion-label>
          </ion-item>
        }
      </ion-list>
    </ion-content>
  `,
})
export class SettingsPage {
  protected readonly screen = inject(Screen);
  private readonly tabSet = inject(TabSet);
  private readonly settingsService = inject(SettingsService);

  protected readonly areas: Area[] = [
    { title: 'SETTINGS_GENERAL', icon: 'settings-functionality', page: 'settings-general' },
    { title: 'SETTINGS_CONTENT', icon: 'settings-content', page: 'settings-content' },
    { title: 'SETTINGS_DOWNLOADS', icon: 'cloud-download', page: 'settings-downloads' },
    { title: 'SETTINGS_ACCOUNT', icon: 'settings-account', page: 'settings-account' },
    { title: 'SETTINGS_HELP', icon: 'settings-help', page: 'settings-help' },
    { title: 'SETTINGS_ABOUT', icon: 'settings-about', page: 'settings-about' },
  ];

  protected backToTab(): void {
    void this.tabSet.select(this.settingsService.getBackTab());
  }
}
