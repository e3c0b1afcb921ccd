/*
 * Lets the user switch whole sections of content on and off. The checkboxes are drawn from a
 * signal that starts with the stored settings; a change goes into the signal first and from there,
 * together with the tab bar's choice, back to the settings service. The two settings are kept in
 * step here: a section that is off can't stay among the tabs.
 */
import { Component, inject, signal } from '@angular/core';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { BackButton } from '../../../../components/back-button';
import { TextPipe } from '../../../../components/text.pipe';
import { type ContentSection, SettingsService } from '../../../../services/settings';
import { tabs } from '../../../../services/tabs';

/**
 * Sets the order on the page and also the keys that `saveChanges` goes through, so a section
 * missing here could be neither switched nor taken off the tab bar.
 */
const sections: readonly ContentSection[] = ['bible', 'message', 'kor', 'books', 'songs', 'poems'];

/** Which sections the menus offer. Switching one off deletes nothing. */
@Component({
  selector: 'page-settings-content',
  imports: [
    BackButton,
    IonCheckbox,
    IonContent,
    IonHeader,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    IonListHeader,
    IonTitle,
    IonToolbar,
    TextPipe,
  ],
  host: { class: 'ion-page' },
  template: `
    <ion-header>
      <ion-toolbar>
        <back-button />
        <ion-title>{{ 'SETTINGS_CONTENT' | text }}</ion-title>
      </ion-toolbar>
    </ion-header>
    <ion-content class="settings">
      <ion-list-header>{{ 'SETTINGS_CONTENT_CATEGORIES' | text }}</ion-list-header>
      <ion-list [inset]="true">
        <ion-item>
          <ion-label class="ion-text-wrap" color="medium">{{ 'SETTINGS_CONTENT_CATEGORIES_TEXT' | text }}</ion-label>
        </ion-item>
        @for (section of sections; track section.key) {
          <ion-item>
            <ion-icon slot="start" [name]="section.icon" aria-hidden="true" />
            <ion-checkbox
              [checked]="contentSectionEnabled()[section.key]"
              (ionChange)="saveChanges(section.key, $event.detail.checked)"
            >
              {{ 'SECTION_' + section.key.toUpperCase() | text }}
            </ion-checkbox>
          </ion-item>
        }
      </ion-list>
    </ion-content>
  `,
})
export class SettingsContentPage {
  private readonly settingsService = inject(SettingsService);
  /**
   * Each section needs a tab with the same key, from which it takes its icon. Without one,
   * creating the page would throw.
   */
  protected readonly sections = sections.map((key) => ({ key, icon: tabs.find((tab) => tab.key === key)!.icon }));
  protected readonly contentSectionEnabled = signal(this.settingsService.getConfigs().contentSectionEnabled);

  /** Sections that are off leave the tab bar for good: they come back there only when the user puts them there. */
  protected saveChanges(section: ContentSection, enabled: boolean): void {
    // A new object, since a signal given the same one again would notify nobody; it also leaves
    // the object that came from the settings unchanged.
    this.contentSectionEnabled.update((sections) => ({ ...sections, [section]: enabled }));
    const contentSectionEnabled = this.contentSectionEnabled();
    const { showTabsSections } = this.settingsService.getConfigs();
    // Goes through all sections, not just the changed one. Switching 'songs' off sets its tab to
    // false; switching it on again leaves that false, as nothing here sets true.
    for (const key of sections) if (!contentSectionEnabled[key]) showTabsSections[key] = false;
    // Saved in one call, so that the sections and the tab bar are handed over in matching states.
    this.settingsService.saveChanges({ showTabsSections, contentSectionEnabled });
  }
}
