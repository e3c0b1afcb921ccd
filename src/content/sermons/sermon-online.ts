import type { SearchFlags } from '../../services/search-text';
import { once } from '../once';
import type { AddressPart, ReaderApi } from '../reader-api';
import type { SermonKind } from './sermon-kinds';
import type {
  Sermon,
  SermonListEntry,
  SermonModuleDatabase,
  SermonPlace,
  SermonSearchOutput,
  SermonTranslationEntry,
} from './sermon-module';
import { compareParagraphs } from './sermon-order';

/** A collection of sermons that the online reader API reads for the web edition. */
export class SermonOnline implements SermonModuleDatabase {
  getSermons = once(async () =>
    (await this.api.list<object>([this.id])).map((sermon) => this.kind.names.fromWire<SermonListEntry>(sermon)),
  );

  constructor(
    private readonly kind: SermonKind,
    readonly id: number,
    private readonly api: ReaderApi,
  ) {}

  async getSermonTranslations(datetime: string): Promise<SermonTranslationEntry[]> {
    const translations = await this.api.list<object>([this.id, datetime]);
    return translations.map((one) => ({
      ...this.kind.translationNames.fromWire<SermonTranslationEntry>(one),
      sermonDatetime: datetime,
    }));
  }

  getSermonSeries = (): Promise<string[]> => this.ask([], 'series');

  async getVersesNumbers(datetime: string, translation: number): Promise<string[]> {
    return (await this.ask<string[]>([datetime, translation], 'numbers')).sort(compareParagraphs);
  }

  async getVerses({ sermonDatetime, sermonTranslationId }: SermonPlace): Promise<Map<string, string>> {
    const place = [this.id, sermonDatetime, sermonTranslationId];
    const paragraphs = await this.api.list<{ number: string; text: string }>(place);
    paragraphs.sort((a, b) => compareParagraphs(a.number, b.number));
    return new Map(paragraphs.map(({ number, text }) => [number, text]));
  }

  async getReadContentParams<Params extends SermonPlace>(params: Params): Promise<Params & Sermon> {
    const { sermonDatetime, sermonTranslationId } = params;
    return { ...params, ...(await this.ask<Sermon>([sermonDatetime, sermonTranslationId], 'read')) };
  }

  searchFulltext(flags: SearchFlags, text: string, series: string[] = []): Promise<SermonSearchOutput> {
    return this.api.search(this.id, flags, text, series, (hit) => this.kind.hitNames.fromWire(hit));
  }

  /** They come with their texts. */
  async readHits(): Promise<void> {}
  forget(): void {}
  async close(): Promise<void> {}
  async getRecordings(): Promise<[]> {
    return [];
  }

  private ask<T>(place: AddressPart[], query = ''): Promise<T> {
    return this.api.ask<T>([this.id, ...place], query);
  }
}
