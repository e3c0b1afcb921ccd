import type { SearchFlags } from '../../services/search-text';
import type { SearchOutput, SearchResult } from '../module-database';

/** What songs and poems differ in, where their texts are read. */
export interface EntryKind {
  /** Also the name of the table with one row per song or poem. */
  category: 'songs' | 'poems';
  /** What that table holds beside `number`. */
  columns: readonly string[];
}

/** A song or poem in one of its languages. Module files and the reader API have these names in common. */
export interface EntryRow {
  number: number;
  language_code: string;
  title: string;
  /** Only its emptiness tells something: there is no recording. */
  audiourl: string;
  /** Of poems. */
  writer?: string;
  /** Of songs, as are the next two: the names of its musical keys, such as "D#m", the usual one first. */
  key?: string[];
  writer_text?: string;
  writer_music?: string;
}

export type LanguageRow = Pick<EntryRow, 'language_code' | 'title' | 'audiourl'>;

export interface VerseRow {
  language_code: string;
  index: number;
  text: string;
}

/** A verse that a search has found. */
export interface HitRow extends Partial<EntryRow> {
  number: number;
  verse: number;
  metaInfo: string;
  relevance?: number;
  /** Online only; the installed form finds it by `row`. */
  text?: string;
  row?: number;
}

/** The texts of one songbook or poem book, in a file of this device (`EntryFile`) or online (`EntryOnline`). */
export interface EntryTexts {
  /** By number; the languages of one in the order of their codes, but first the one that most of the book has. */
  getEntries(): Promise<EntryRow[]>;
  /** By language and verse; of all languages when none is given. */
  getVerses(number: number, language?: string): Promise<VerseRow[]>;
  /** One verse in the languages that have it, in the order of their codes. */
  getVerseTranslations(number: number, index: number): Promise<(LanguageRow & { text: string })[]>;
  /** The nearest verse in any language; -1 when there is none. */
  getPreviousVerse(number: number, index: number): Promise<number>;
  getNextVerse(number: number, index: number): Promise<number>;
  search<Result extends SearchResult>(
    flags: SearchFlags,
    text: string,
    read: (hit: HitRow) => Result,
  ): Promise<SearchOutput<Result>>;
  readHits(results: SearchResult[], flags: SearchFlags, text: string): Promise<void>;
  /** The texts have changed. */
  forget(): void;
  close(): Promise<void>;
}
