import { Directive } from '@angular/core';
import { type TranslatedVerse, VerseTranslationsPage } from './verse-translations-page';

/** A verse in several modules, of which the user chooses and orders those that are shown. */
@Directive()
export abstract class ChosenTranslationsPage<Place> extends VerseTranslationsPage<Place> {
  /** Opens the dialog with that choice; whatever it gives is the category's own. */
  abstract override openNavigationModal(): Promise<void>;

  protected override async read(): Promise<TranslatedVerse<Place>> {
    const [verse] = await Promise.all([super.read(), this.readChoice()]);
    return verse;
  }

  /** Before the first choice, and when none of the chosen modules is left, all are chosen. */
  protected async readChoice(): Promise<void> {
    const modules = await this.service.getModules();
    const { visibleTranslations } = this.service;
    if (!modules.some(({ id }) => visibleTranslations.includes(id))) {
      this.service.visibleTranslations = modules.map(({ id }) => id);
    }
    this.translationsVisible.set(this.service.visibleTranslations);
  }
}
