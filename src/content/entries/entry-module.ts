import type { AddressValue } from '../../services/content-address';
import type { SearchFlags } from '../../services/search-text';
import type { EntryModule } from '../entry-category-service';
import { NotThere, type SearchOutput, type SearchResult } from '../module-database';
import type { Recording } from '../recorded-category-service';
import type { WireNames } from '../wire';
import type { EntryRow, EntryTexts } from './entry-texts';

/** Set on an entry that an update has changed within the last day. */
export interface NewMark {
  new?: true;
}

export type ListedRow = EntryRow & NewMark;

/** What a songbook and a poem book answer alike; each has its own names for the fields. */
export abstract class EntryModuleDatabase<Entry extends object, Result extends SearchResult> implements EntryModule {
  private newNumbers = new Set<number>();

  constructor(
    readonly id: number,
    readonly texts: EntryTexts,
    /** Our names of the fields, by those of the module files and the reader API. */
    readonly names: WireNames,
  ) {}

  /** All entries in all their languages. */
  async getAll(): Promise<Entry[]> {
    return (await this.texts.getEntries()).map((row) => this.addressOf(row));
  }

  getPreviousVerse = (number: number, index: number): Promise<number> => this.texts.getPreviousVerse(number, index);
  getNextVerse = (number: number, index: number): Promise<number> => this.texts.getNextVerse(number, index);

  searchFulltext(flags: SearchFlags, text: string): Promise<SearchOutput<Result>> {
    return this.texts.search(flags, text, (hit) => this.names.fromWire<Result>(hit));
  }

  readHits(results: Result[], flags: SearchFlags, text: string): Promise<void> {
    return this.texts.readHits(results, flags, text);
  }

  async getRecordings(): Promise<Recording[]> {
    const recorded = (await this.texts.getEntries()).filter(({ audiourl }) => audiourl);
    return recorded.map(({ number, language_code, title }) => {
      const translationTitle = `${language_code.toUpperCase()} - ${title}`;
      return { entry: number, translation: language_code, title, translationTitle };
    });
  }

  abstract getReadContentParams(params: object): Promise<object>;

  forget(): void {
    this.texts.forget();
  }

  close(): Promise<void> {
    return this.texts.close();
  }

  /** All entries in all their languages. New numbers, when they are given, mark the entries until others are. */
  async getRows(newNumbers?: number[]): Promise<ListedRow[]> {
    if (newNumbers) this.newNumbers = new Set(newNumbers);
    const rows = await this.texts.getEntries();
    return this.newNumbers.size
      ? rows.map((row) => (this.newNumbers.has(row.number) ? { ...row, new: true } : row))
      : rows;
  }

  /** With what a read screen needs to open it. */
  addressOf(row: EntryRow): Entry {
    return this.names.fromWire<Entry>(row);
  }

  protected async getMarked(newNumbers?: number[]): Promise<(Entry & NewMark)[]> {
    return (await this.getRows(newNumbers)).map((row) => this.names.fromWire<Entry & NewMark>(row));
  }

  /** The languages of one entry. */
  protected async getLanguages<T>(number: number): Promise<T[]> {
    return (await this.rowsOf(number)).map(({ language_code, title, audiourl }) =>
      this.names.fromWire<T>({ language_code, title, audiourl }),
    );
  }

  protected async getVerseLanguages<T>(number: number, index: number): Promise<T[]> {
    return (await this.texts.getVerseTranslations(number, index)).map((row) => this.names.fromWire<T>(row));
  }

  /** In the language that its book has first; false at the end of the book, or when it lacks the number. */
  protected async getNeighbour(number: number, step: 1 | -1): Promise<Entry | false> {
    const rows = await this.texts.getEntries();
    if (!rows.some((row) => row.number === number)) return false;
    const neighbour = step > 0 ? rows.find((row) => row.number > number) : rows.findLast((row) => row.number < number);
    const [first] = neighbour ? await this.rowsOf(neighbour.number) : [];
    return first ? this.names.fromWire<Entry>(first) : false;
  }

  /** Without a title when the entry lacks the language. */
  protected async getEntry(number: AddressValue, language: AddressValue): Promise<Entry> {
    const rows = await this.rowsOf(Number(number));
    if (!rows.length) throw new NotThere(`The module ${this.id} has no number ${number}`);
    const found = rows.find((row) => row.language_code === language);
    return this.names.fromWire<Entry>(found ?? { ...rows[0], language_code: language, title: undefined, audiourl: undefined }); // prettier-ignore
  }

  /** One entry in all its languages. */
  async rowsOf(number: number): Promise<EntryRow[]> {
    return (await this.texts.getEntries()).filter((row) => row.number === number);
  }
}
