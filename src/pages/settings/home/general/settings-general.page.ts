/*
 * Holds a working copy of the settings in a signal and writes a change to both the copy and
 * SettingsService. change() is the common way; the language has its own, since its texts must load
 * first and may fail. The choices are computed from lists of keys and texts, apart from the
 * languages, which arrive after the start. restartApp() waits for the values to be stored before
 * it reloads.
 */
import { Component, computed, inject, signal, type OnInit } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonItemDivider } from '@ionic/angular/ion-item-divider';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { BackButton } from '../../../../components/back-button';
import { quickButtons } from '../../../../components/category/read/quick-buttons';
import { Dialogs } from '../../../../components/navigation/dialogs';
import { Screen } from '../../../../components/navigation/screen';
import { Texts, TextPipe } from '../../../../components/text.pipe';
import { SplashScreen } from '../../../../platform/device';
import { StoredValues } from '../../../../platform/values';
import { BrowserService } from '../../../../services/browser';
import { LoggerService } from '../../../../services/logger';
import { type AppSettings, type ContentSection, SettingsService } from '../../../../services/settings';
import { type TabKey, tabs } from '../../../../services/tabs';
import { I18nService } from '../../../../services/translations';
import { type Choice, SettingChoice } from '../setting-choice';
import { withRoomFor } from './tab-sections';

/**
 * Value and text key; the words are looked up in the computed field of the same name.
 */
const filterModes = [
  ['single', 'SETTINGS_GENERAL_ONE_AT_A_TIME'],
  ['multi', 'SETTINGS_GENERAL_SEVERAL_AT_A_TIME'],
] as const;

/** Every change is applied and stored at once. */
@Component({
  selector: 'page-settings-general',
  imports: [
    BackButton,
    IonButton,
    IonContent,
    IonHeader,
    IonIcon,
    IonItem,
    IonItemDivider,
    IonLabel,
    IonList,
    IonListHeader,
    IonTitle,
    IonToggle,
    IonToolbar,
    SettingChoice,
    TextPipe,
  ],
  host: { class: 'ion-page' },
  templateUrl: './settings-general.page.html',
})
export class SettingsGeneralPage implements OnInit {
  private readonly settingsService = inject(SettingsService);
  private readonly i18n = inject(I18nService);
  private readonly logger = inject(LoggerService);
  private readonly dialogs = inject(Dialogs);
  private readonly texts = inject(Texts);
  private readonly screen = inject(Screen);
  private readonly splash = inject(SplashScreen);
  private readonly values = inject(StoredValues);
  protected readonly browserService = inject(BrowserService);

  /** With the language in use: the chosen one may not have been there at the start. */
  protected readonly settings = signal({
    ...this.settingsService.getConfigs(),
    uiLanguage: this.i18n.activeLanguage,
  });
  /**
   * Empty until ngOnInit has the languages, and still so if they can't be fetched.
   */
  protected readonly uiLanguages = signal<Choice<string>[]>([]);
  protected readonly restartRequired = signal(false);
  protected readonly tabSectionsVisible = signal(false);

  /** All but the settings themselves, and without the content sections that are switched off. */
  protected readonly tabSections = computed(() => {
    const enabled = this.settings().contentSectionEnabled;
    // Books are listed whatever the switches say. A section without an entry counts as enabled;
    // just an explicit false hides it.
    const listed = ({ key }: { key: TabKey }) => key === 'books' || enabled[key as ContentSection] !== false;
    return tabs.filter((tab) => tab.key !== 'settings' && listed(tab));
  });

  protected readonly quickAccessViews = computed(() =>
    quickButtons.map(({ view, label }) => ({ value: view, text: this.texts.get(label) })),
  );
  protected readonly filterModes = computed(() =>
    filterModes.map(([value, text]) => ({ value, text: this.texts.get(text) })),
  );

  async ngOnInit(): Promise<void> {
    try {
      const languages = await this.i18n.getLanguages();
      this.uiLanguages.set(
        languages.map(({ abbr, title }) => ({ value: abbr, text: `${abbr.toUpperCase()} ${title}` })),
      );
    } catch (e) {
      this.logger.error(e);
    }
  }

  protected change(changes: Partial<AppSettings>): void {
    // Asks whether the key is present, not what its value is: turning transitions on or off both
    // call for a restart. The mark isn't taken back when the old value is restored.
    if ('pageTransitions' in changes) this.restartRequired.set(true);
    this.settings.update((settings) => ({ ...settings, ...changes }));
    // Hands over the changes alone; the copy also holds uiLanguage, which may differ from the
    // stored choice.
    this.settingsService.saveChanges(changes);
  }

  /** Stored only when its texts are there; otherwise the choice goes back to the language in use. */
  protected async changeLanguage(uiLanguage: string): Promise<void> {
    // Set before the texts have arrived, so that the page follows the choice and a failure has
    // something to take back.
    this.settings.update((settings) => ({ ...settings, uiLanguage }));
    try {
      await this.i18n.setTranslation(uiLanguage);
      // What is stored is the language in use after the call, not the argument.
      this.settingsService.saveChanges({ uiLanguage: this.i18n.activeLanguage });
    } catch (e) {
      this.logger.error(e);
      // Comes before the dialog, so the language in use is back while the message is open.
      this.settings.update((settings) => ({ ...settings, uiLanguage: this.i18n.activeLanguage }));
      await this.dialogs.failure(e);
    }
  }

  protected onTabBarTabChange(section: TabKey, shown: boolean): void {
    // withRoomFor is told which section was just switched, and what it returns is stored, not this
    // copy.
    const sections = { ...this.settings().showTabsSections, [section]: shown };
    this.change({ showTabsSections: withRoomFor(section, sections) });
  }

  /** For text that is copied and shared, or quoted in a note. */
  protected goToReferenceStyle(action: 'share-copy' | 'add-to-note'): void {
    // The next page tells the two apart by comparing with share-copy, so the string must stay the
    // same in both places.
    void this.screen.push('settings-general-referencestyle', { action });
  }

  protected toggleTabSectionsVisibility(): void {
    this.tabSectionsVisible.update((visible) => !visible);
  }

  protected async restartApp(): Promise<void> {
    try {
      // A reload can cut off what is still being written, so the change that called for the
      // restart might be lost without this wait.
      await this.values.saved();
    } catch (e) {
      this.logger.error(e);
      // Leaves the app running: without the stored values a reload could bring back the old
      // settings.
      return this.dialogs.failure(e);
    }
    // Covers the page on phones while it loads anew.
    if (this.browserService.phone) this.splash.show();
    location.reload();
  }
}
