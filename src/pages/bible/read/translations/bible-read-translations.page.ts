import { Component, inject } from '@angular/core';
import { ChosenTranslationsPage } from '../../../../components/category/beside/chosen-translations-page';
import { VerseTranslationsFrame } from '../../../../components/category/beside/verse-translations-frame';
import type { TranslatedVerse } from '../../../../components/category/beside/verse-translations-page';
import type { VersePosition } from '../../../../content/bible/bible-module';
import { BibleService } from '../../../../content/bible/bible-service';
import type { PickedPlace } from '../testament-navigation';

const reference = ({ bookTitle, chapterNumber, verseNumber }: VersePosition) =>
  `${bookTitle} ${chapterNumber}:${verseNumber}`;

/** One verse in the translations that the user has chosen to see. */
@Component({
  selector: 'page-bible-read-translations',
  imports: [VerseTranslationsFrame],
  template: `<verse-translations-frame [page]="this" />`,
})
export class BibleReadTranslationsPage extends ChosenTranslationsPage<VersePosition> {
  private readonly bibleService = inject(BibleService);
  protected readonly start = this.screen.params as VersePosition;

  constructor() {
    super(inject(BibleService));
  }

  protected async readVerse(place: VersePosition): Promise<TranslatedVerse<VersePosition>> {
    const address = [place.bookNumber, place.chapterNumber, place.verseNumber] as const;
    const module = await this.bibleService.getModule(this.activeModuleId);
    const [translations, previous, next] = await Promise.all([
      this.bibleService.getVerseTranslations(this.activeModuleId, ...address),
      module.getPreviousVerse(...address),
      module.getNextVerse(...address),
    ]);
    return {
      place,
      title: reference(place),
      translations: translations.map(({ moduleInfo, verseText, ...verse }) => ({
        id: moduleInfo.id,
        language: moduleInfo.language,
        title: moduleInfo.title,
        reference: reference(verse),
        text: verseText,
        params: { moduleId: moduleInfo.id, ...verse },
      })),
      previous: previous || undefined,
      next: next || undefined,
    };
  }

  async openNavigationModal(): Promise<void> {
    const { bookNumber, chapterNumber } = this.content()!.place;
    const picked = await this.dialogs.open<PickedPlace>('bible-read-translations-nav', {
      moduleId: this.activeModuleId,
      bookNumber,
      chapterNumber,
    });
    this.translationsVisible.set(this.service.visibleTranslations);
    if (picked?.verse === undefined) return;
    const { book, title, chapter, verse } = picked;
    await this.switchContent({ bookNumber: book, bookTitle: title, chapterNumber: chapter, verseNumber: verse });
  }
}
