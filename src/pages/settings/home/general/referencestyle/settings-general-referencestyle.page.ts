/*
 * Edits one of two stored reference styles, chosen by the action in the screen's parameters. A
 * choice or toggle becomes a small change that goes through changed(), which may switch off
 * further details, then into the options signal and from there to the settings. The template reads
 * options, so a detail that was switched off in passing shows at once.
 */
import { Component, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { BackButton } from '../../../../../components/back-button';
import { Screen } from '../../../../../components/navigation/screen';
import { Texts, TextPipe } from '../../../../../components/text.pipe';
import { type CategoryKey, categoryKeys } from '../../../../../services/content-address';
import type { ReferencePlace } from '../../../../../services/copy-options';
import { SettingsService } from '../../../../../services/settings';
import { SettingChoice } from '../../setting-choice';
import { changed, details, places, type ReferenceDetail, type ReferenceStyle } from './reference-style';

/** How the source stands beside text that is copied and shared, or quoted in a note. Stored at once. */
@Component({
  selector: 'page-settings-general-referencestyle',
  imports: [
    BackButton,
    IonContent,
    IonHeader,
    IonItem,
    IonList,
    IonListHeader,
    IonTitle,
    IonToggle,
    IonToolbar,
    SettingChoice,
    TextPipe,
  ],
  host: { class: 'ion-page' },
  template: `
    <ion-header>
      <ion-toolbar>
        <back-button />
        <ion-title>
          {{ (member === 'shareCopy' ? 'SETTINGS_GENERAL_SHARE_COPY' : 'SETTINGS_GENERAL_ADD_TO_NOTE') | text }}
        </ion-title>
      </ion-toolbar>
    </ion-header>
    <ion-content class="settings">
      @for (category of categories; track category) {
        <ion-list-header>{{ 'SECTION_' + category.toUpperCase() | text }}</ion-list-header>
        <ion-list [inset]="true">
          <ion-item>
            <setting-choice
              [label]="'SECTION_' + category.toUpperCase()"
              [choices]="places(category)"
              [value]="options()[category].place"
              (chosen)="choosePlace(category, $event)"
            />
          </ion-item>
          @for (detail of details[category]; track detail.name) {
            <ion-item>
              <ion-toggle
                [checked]="options()[category][detail.name] ?? false"
                [disabled]="options()[category].place < detail.from"
                (ionChange)="switchDetail(category, detail, $event.detail.checked)"
              >
                {{ detail.text | text }}
              </ion-toggle>
            </ion-item>
          }
        </ion-list>
      }
    </ion-content>
  `,
})
export class SettingsGeneralReferenceStylePage {
  private readonly settingsService = inject(SettingsService);
  private readonly texts = inject(Texts);

  /**
   * Any action other than share-copy, a missing one included, leads to addToNote.
   */
  protected readonly member = inject(Screen).params['action'] === 'share-copy' ? 'shareCopy' : 'addToNote';
  protected readonly categories = categoryKeys;
  /**
   * Swaps the text keys of the category's places for the words shown; beforeEvery is offered for
   * message and kor alone.
   */
  protected readonly places = (category: CategoryKey) =>
    places(category).map(({ value, text }) => ({ value, text: this.texts.get(text) }));
  protected readonly details = details;
  /**
   * Reads settingsService and member, so it must stand below both.
   */
  protected readonly options = signal(this.stored()[this.member] as ReferenceStyle);

  /**
   * A place can take details with it: choosing beforeEvery for message switches location and
   * speaker off, and going back to before leaves them off.
   */
  protected choosePlace(category: CategoryKey, place: ReferencePlace): void {
    this.saveChanges(category, { place });
  }

  /**
   * The name of the detail becomes the key, so switching on the speaker arrives as a change with
   * speaker set to true.
   */
  protected switchDetail(category: CategoryKey, { name }: ReferenceDetail, on: boolean): void {
    this.saveChanges(category, { [name]: on });
  }

  private saveChanges(category: CategoryKey, change: Partial<ReferenceStyle[CategoryKey]>): void {
    // Has to come first: the next line stores what options() holds afterwards, including the
    // details that changed() has switched off.
    this.options.update((options) => changed(options, category, change));
    // The stored object is read afresh and spread, so that the style for the other action is kept.
    const copyingParameters = { ...this.stored(), [this.member]: this.options() };
    this.settingsService.saveChanges({ copyingParameters });
  }

  private stored() {
    return this.settingsService.getConfigs().copyingParameters;
  }
}
