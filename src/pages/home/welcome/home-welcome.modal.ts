/*
 * Offers the interface languages and applies the one that is tapped. The choice is marked, saved
 * as a setting and used to load the translation; in the browser each category is then switched to
 * the default module of that language. Taps can overlap while these steps wait, so the
 * activeLanguage signal doubles as the record of the latest choice.
 */
import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { injectCategoryServices } from '../../../components/category/category-services';
import { Dialog } from '../../../components/navigation/dialogs';
import { ControlNamePipe, TextPipe } from '../../../components/text.pipe';
import { BrowserService } from '../../../services/browser';
import { buildSettings } from '../../../services/build-settings';
import { LoggerService } from '../../../services/logger';
import { SettingsService } from '../../../services/settings';
import { I18nService, type InterfaceLanguage } from '../../../services/translations';

/** Greets a new reader, who chooses the language. A tap takes effect at once. */
@Component({
  selector: 'page-home-welcome',
  host: { class: 'ion-page' },
  imports: [
    ControlNamePipe,
    IonButton,
    IonButtons,
    IonContent,
    IonFooter,
    IonHeader,
    IonIcon,
    IonTitle,
    IonToolbar,
    TextPipe,
  ],
  templateUrl: './home-welcome.modal.html',
  styleUrl: './home-welcome.modal.css',
})
export class HomeWelcomeModal {
  private readonly dialog = inject(Dialog);
  private readonly i18n = inject(I18nService);
  private readonly settingsService = inject(SettingsService);
  private readonly logger = inject(LoggerService);
  private readonly browser = inject(BrowserService).browser;
  private readonly services = injectCategoryServices();
  protected readonly productName = buildSettings.productName;
  protected readonly languages = signal<readonly InterfaceLanguage[]>([]);
  /**
   * Starts with the language in use and then runs ahead of it, so a tapped language is marked
   * while its translation still loads.
   */
  protected readonly activeLanguage = signal(this.i18n.activeLanguage);

  constructor() {
    this.i18n.getLanguages().then(
      (languages) => this.languages.set(languages),
      (e: unknown) => this.logger.error(e),
    );
  }

  protected async setActive(code: string): Promise<void> {
    // Has to be set before the first wait, because chooseModules compares its code with it
    // afterwards.
    this.activeLanguage.set(code);
    // Saved before the translation is fetched, so a failure to load it doesn't lose the choice.
    this.settingsService.saveChanges({ uiLanguage: code });
    try {
      await this.i18n.setTranslation(code);
    } catch (e) {
      // It is offered again with the next start.
      this.logger.error(e);
      // Without its translation the language doesn't change the modules either.
      return;
    }
    if (this.browser) await this.chooseModules(code);
  }

  /** Online each language has its own module in every category. */
  private async chooseModules(code: string): Promise<void> {
    for (const service of Object.values(this.services)) {
      // Each category has its own try, so one whose modules can't be listed doesn't keep the
      // others from switching.
      try {
        // The first module that names the code among its defaults is taken; without one the
        // category is left alone. The comparison below comes after the wait: if 'de' is tapped and
        // then 'en' while the list for 'de' loads, activeLanguage is 'en' and the run for 'de'
        // sends nothing.
        const module = (await service.getModules()).find((one) => one.default?.includes(code));
        // A later choice of the user's stands.
        if (module && code === this.activeLanguage()) service.changeLocalModule.next(module.id);
      } catch (e) {
        this.logger.error(e);
      }
    }
  }

  protected dismiss(): void {
    void this.dialog.close();
  }
}
