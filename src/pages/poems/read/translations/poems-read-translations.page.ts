import { Component, inject } from '@angular/core';
import { VerseTranslationsFrame } from '../../../../components/category/beside/verse-translations-frame';
import {
  oneLine,
  type TranslatedVerse,
  VerseTranslationsPage,
} from '../../../../components/category/beside/verse-translations-page';
import { PoemsService } from '../../../../content/poems/poems-service';
import type { PoemContentParams } from '../../../../services/content-address';

/** One verse of a poem in all its languages. */
@Component({
  selector: 'page-poems-read-translations',
  imports: [VerseTranslationsFrame],
  template: `<verse-translations-frame [page]="this" />`,
})
export class PoemsReadTranslationsPage extends VerseTranslationsPage<number> {
  private readonly poemsService = inject(PoemsService);
  private readonly poem = this.screen.params as PoemContentParams;
  protected readonly start = Number(this.poem.verseNumber);

  constructor() {
    super(inject(PoemsService));
  }

  protected async readVerse(verseNumber: number): Promise<TranslatedVerse<number>> {
    const moduleId = this.activeModuleId;
    const { poemNumber, poemLanguageCode } = this.poem;
    const module = await this.poemsService.getModule(moduleId);
    const [poem, languages, previous, next] = await Promise.all([
      module.getReadContentParams({ poemNumber, poemLanguageCode }),
      module.getVerseTranslations(poemNumber, verseNumber),
      module.getPreviousVerse(poemNumber, verseNumber),
      module.getNextVerse(poemNumber, verseNumber),
    ]);
    return {
      place: verseNumber,
      title: `${poemNumber} - ${poem.poemTitle ?? languages[0]?.poemTitle ?? ''} #${verseNumber}`,
      translations: languages.map(({ verseText, ...language }) => ({
        id: language.poemLanguageCode,
        language: language.poemLanguageCode,
        title: language.poemTitle,
        text: oneLine(verseText),
        params: { moduleId, poemNumber, ...language, poemWriter: poem.poemWriter, verseNumber },
      })),
      previous: previous < 0 ? undefined : previous,
      next: next < 0 ? undefined : next,
    };
  }
}
