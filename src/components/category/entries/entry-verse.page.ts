import { Directive } from '@angular/core';
import type { NumberedEntriesService } from '../../../content/entries/entry-service';
import type { AnyEntryModule } from '../../../content/entries/entry-sources';
import { NotThere } from '../../../content/module-database';
import { addressFields } from '../../../services/content-address';
import { type TranslatedVerse, VerseTranslationsPage } from '../beside/verse-translations-page';
import { oneLine } from '../../../content/entries/verse-text';

/** A verse of the song or poem from which the screen was opened. */
interface VerseIndex {
  verseNumber: number;
}

/** One verse of a song or poem in all languages that have it. */
@Directive()
export abstract class EntryVersePage extends VerseTranslationsPage<VerseIndex> {
  protected readonly start = { verseNumber: Number(this.screen.params['verseNumber']) };

  constructor(private readonly entries: NumberedEntriesService<AnyEntryModule>) {
    super(entries);
  }

  protected async readVerse({ verseNumber }: VerseIndex): Promise<TranslatedVerse<VerseIndex>> {
    const { params } = this.screen;
    const [numberField, languageField] = addressFields[this.entries.category];
    const number: number = params[numberField];
    const module = await this.entries.getModule(this.activeModuleId);
    const [rows, verses, previous, next] = await Promise.all([
      module.rowsOf(number),
      module.texts.getVerseTranslations(number, verseNumber),
      module.getPreviousVerse(number, verseNumber),
      module.getNextVerse(number, verseNumber),
    ]);
    if (!rows.length) throw new NotThere(`Module ${this.activeModuleId} has no number ${number}`);
    const open = rows.find((row) => row.language_code === params[languageField]) ?? rows[0];
    const at = (index: number) => (index < 0 ? undefined : { verseNumber: index });
    return {
      place: { verseNumber },
      title: `${number} - ${open.title} #${verseNumber}`,
      translations: verses.map(({ language_code, title, audiourl, text }) => ({
        id: language_code,
        language: language_code,
        title,
        text: oneLine(text),
        params: {
          ...module.addressOf({ ...open, language_code, title, audiourl }),
          moduleId: this.activeModuleId,
          verseNumber,
        },
      })),
      previous: at(previous),
      next: at(next),
    };
  }
}
