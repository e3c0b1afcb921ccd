/*
 * Reads one book through the reader API and gives its answers the shape that EntryTexts promises.
 * Requests carry the book's id in front of the place asked for. Verses arrive as objects and
 * become rows here, while neighbours and translations are passed on as they come.
 */
import type { SearchFlags } from '../../services/search-text';
import { once } from '../../services/once';
import type { SearchOutput, SearchResult } from '../module-database';
import type { AddressPart, ReaderApi } from '../reader-api';
import type { EntryRow, EntryTexts, HitRow, LanguageRow, VerseRow } from './entry-texts';

/** The texts of a songbook or poem book that the online reader API reads for the web edition. */
export class EntryOnline implements EntryTexts {
  /**
   * The arrow puts off reading id and api, which may not be set yet when the fields are
   * initialised.
   */
  getEntries = once(() => this.api.list<EntryRow>([this.id]));

  constructor(
    private readonly id: number,
    private readonly api: ReaderApi,
  ) {}

  async getVerses(number: number, language?: string): Promise<VerseRow[]> {
    if (language !== undefined) {
      // Whole numbers as the names of an object's fields are always in rising order.
      const verses = await this.ask<Record<string, string>>([number, language]);
      return Object.entries(verses).map(([index, text]) => ({ language_code: language, index: Number(index), text }));
    }
    const verses = await this.ask<Record<string, { language: string; text: string }>>([number], 'verses');
    return Object.entries(verses).map(([key, { language, text }]) => {
      // The key joins language and verse: for "de-2", cutting the two letters and the hyphen
      // leaves 2.
      return { language_code: language, index: Number(key.slice(language.length + 1)), text };
    });
  }

  getVerseTranslations = (number: number, index: number) =>
    this.ask<(LanguageRow & { text: string })[]>([number, index], 'translations');
  getPreviousVerse = (number: number, index: number) => this.ask<number>([number, index], 'previous');
  getNextVerse = (number: number, index: number) => this.ask<number>([number, index], 'next');

  search<Result extends SearchResult>(flags: SearchFlags, text: string, read: (hit: HitRow) => Result) {
    return this.api.search<SearchOutput<Result>>(this.id, flags, text, [], read);
  }

  /**
   * Online hits carry their text from the search on, so nothing is left to read.
   */
  async readHits(): Promise<void> {}
  forget(): void {}
  async close(): Promise<void> {}

  private ask<T>(place: AddressPart[], query = ''): Promise<T> {
    return this.api.ask<T>([this.id, ...place], query);
  }
}
