/*
 * Answers the questions about one module of sermons by asking the reader API and turning its field
 * names into those of `Sermon`. A search runs in two steps: `searchFulltext` gets bare places and
 * completes them from the titles of the module, then `readHits` adds texts to those same objects.
 * Paragraph numbers are made text before they are sorted, since servers differ in how they send
 * them.
 */
import type { SearchFlags } from '../../services/search-text';
import { textOf, type FoundText } from '../module-database';
import { once } from '../../services/once';
import type { AddressPart, ReaderApi } from '../reader-api';
import type { SermonKind } from './sermon-kinds';
import type {
  Sermon,
  SermonListEntry,
  SermonModuleDatabase,
  SermonPlace,
  SermonSearchOutput,
  SermonSearchResult,
  SermonTranslationEntry,
} from './sermon-module';
import { compareParagraphs, inReadingOrder } from './sermon-order';
import { hitReader, yearsOf, type HitPlace } from './sermon-search';
import { readTitles } from './sermon-titles';

/** A collection of sermons that the online reader API reads for the web edition. */
export class SermonOnline implements SermonModuleDatabase {
  getSermons = once(async () =>
    (await this.api.list<object>([this.id])).map((sermon) => this.kind.names.fromWire<SermonListEntry>(sermon)),
  );
  private readonly titles = once(async () => (await readTitles(this.api, this.kind, [this.id])).get(this.id)!.sermons);

  constructor(
    private readonly kind: SermonKind,
    readonly id: number,
    private readonly api: ReaderApi,
  ) {}

  /**
   * Here the wire calls the translation's number `id` and its title `translation`, hence the
   * separate names. The date code is added from the question.
   */
  async getSermonTranslations(datetime: string): Promise<SermonTranslationEntry[]> {
    const translations = await this.api.list<object>([this.id, datetime]);
    return translations.map((one) => ({
      ...this.kind.translationNames.fromWire<SermonTranslationEntry>(one),
      sermonDatetime: datetime,
    }));
  }

  getSermonSeries = (): Promise<string[]> => this.ask([], 'series');

  async getVersesNumbers(datetime: string, translation: number): Promise<string[]> {
    // Converting comes before sorting because `compareParagraphs` compares texts: 10, "10-12" and
    // 9 become "9", "10", "10-12".
    const numbers = await this.ask<(number | string)[]>([datetime, translation], 'numbers');
    return numbers.map(String).sort(compareParagraphs);
  }

  async getVerses({ sermonDatetime, sermonTranslationId }: SermonPlace): Promise<Map<string, string>> {
    return inReadingOrder(await this.api.list([this.id, sermonDatetime, sermonTranslationId]));
  }

  async getReadContentParams<Params extends SermonPlace>(params: Params): Promise<Params & Sermon> {
    const { sermonDatetime, sermonTranslationId } = params;
    // The answer is spread last, so its titles win over fields of the same name, while others such
    // as `verseNumber` stay.
    return { ...params, ...(await this.ask<Sermon>([sermonDatetime, sermonTranslationId], 'read')) };
  }

  /**
   * Asks for the places alone, since one word can have 200,000 hits; `readHits` asks for the texts that are shown. A
   * server that doesn't know of this answers whole hits.
   */
  async searchFulltext(flags: SearchFlags, text: string, series: string[] = []): Promise<SermonSearchOutput> {
    // The titles must be loaded before the search, as `readHit` is synchronous and cannot wait for
    // them.
    const readPlace = hitReader([...(await this.titles()).values()]);
    const readHit = (hit: HitPlace | object): SermonSearchResult =>
      Array.isArray(hit) ? readPlace(hit as HitPlace) : withParagraph(this.kind.hitNames.fromWire(hit));
    const found = await this.api.search<SermonSearchOutput>(this.id, flags, text, series, readHit, '&places');
    // The years are worked out from the hits, replacing any in the answer.
    return { ...found, years: yearsOf(found.results) };
  }

  async readHits(results: SermonSearchResult[], flags: SearchFlags, text: string): Promise<void> {
    // Whole hits already have their text and are skipped, as are those read by an earlier call.
    const unread = results.filter(({ verseText }) => verseText === undefined);
    // The rows travel in the address, which servers limit to 8 or 16 kB.
    for (let at = 0; at < unread.length; at += 500) {
      const part = unread.slice(at, at + 500);
      const rows = `&rows=${part.map(({ row }) => row).join(',')}`;
      const found = await this.api.search<{ results: FoundText[] }>(this.id, flags, text, [], (one) => one, rows);
      // Texts are matched to hits by position, so the answer must keep the order of `rows`. With
      // 1,200 unread hits the parts are 500, 500 and 200, asked for one after another.
      for (const [index, hit] of part.entries()) {
        hit.verseText = textOf(this.kind.category, hit, found.results[index]);
      }
    }
  }

  forget(): void {}
  async close(): Promise<void> {}
  async getRecordings(): Promise<[]> {
    return [];
  }

  private ask<T>(place: AddressPart[], query = ''): Promise<T> {
    return this.api.ask<T>([this.id, ...place], query);
  }
}

/** A server may give the number of a single paragraph as a number. */
export const withParagraph = <T extends { verseNumber: string }>(found: T): T => ({
  ...found,
  verseNumber: String(found.verseNumber),
});
