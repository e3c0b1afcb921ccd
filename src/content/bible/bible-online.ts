import type { BibleContentParams } from '../../services/content-address';
import type { SearchFlags } from '../../services/search-text';
import { once } from '../../services/once';
import type { AddressPart, ReaderApi } from '../reader-api';
import {
  bibleWire,
  type BibleBook,
  type BibleModuleDatabase,
  type BibleSearchOutput,
  type ChapterPosition,
  type ParallelVerse,
  type TSKBase,
  type VersePosition,
} from './bible-module';

type Chapter = Pick<BibleContentParams, 'bookNumber' | 'chapterNumber'>;

/** A translation that the online reader API reads for the web edition. */
export class BibleOnline implements BibleModuleDatabase {
  getBooks = once(() => this.ask<BibleBook[]>([]));

  constructor(
    readonly id: number,
    private readonly api: ReaderApi,
  ) {}

  getChapters = (book: number) => this.ask<number[]>([book]);
  getVersesNumbers = (book: number, chapter: number) => this.ask<number[]>([book, chapter], 'numbers');
  getVerses = (place: Chapter) => this.texts(place, '');
  getVersesSuperscripts = (place: Chapter) => this.texts(place, 'superscripts');
  getUniversalBookNumber = (book: number) => this.ask<number>([book], 'universal');
  getBookRange = (books: number[]) => this.ask<number[]>([], `range=${books.join(',')}`);
  getReadContentParams = ({ bookNumber }: Pick<BibleContentParams, 'bookNumber'>) =>
    this.ask<{ bookNumber: number; bookTitle: string }>([bookNumber], 'read');

  async getChapterTranslation({ bookNumber, chapterNumber }: Chapter): Promise<ChapterPosition> {
    const book = await this.ask<object>([bookNumber, chapterNumber], `translation=${this.id}`);
    return { ...bibleWire.fromWire<ChapterPosition>(book), chapterNumber };
  }

  getPreviousChapter = (place: Chapter) => this.place<ChapterPosition>(chapterOf(place), 'previous');
  getNextChapter = (place: Chapter) => this.place<ChapterPosition>(chapterOf(place), 'next');
  getPreviousVerse = (...place: [number, number, number]) => this.place<VersePosition>(place, 'previous');
  getNextVerse = (...place: [number, number, number]) => this.place<VersePosition>(place, 'next');

  async getVerseParallels(_references: TSKBase | undefined, ...place: [number, number, number]) {
    const parallels = await this.ask<WireParallel[]>(place, 'parallels');
    return parallels.map(({ verse_start: first, verse_end: last, ...rest }) => ({
      ...bibleWire.fromWire<ParallelVerse>(rest),
      verseNumber: last > first ? `${first}-${last}` : first,
    }));
  }

  searchFulltext(flags: SearchFlags, text: string, books: number[] = []): Promise<BibleSearchOutput> {
    return this.api.search<BibleSearchOutput>(this.id, flags, text, books.length ? books : allBooks, (hit) => ({
      bookNumber: hit.book,
      bookTitle: hit.title,
      chapterNumber: hit.chapter,
      verseNumber: hit.verse,
      metaInfo: hit.metaInfo,
      verseText: hit.text,
      ...(hit.relevance == null ? {} : { relevance: hit.relevance }),
    }));
  }

  async readHits(): Promise<void> {}
  async close(): Promise<void> {}

  private ask<T>(place: AddressPart[], query = ''): Promise<T> {
    return this.api.ask<T>([this.id, ...place], query);
  }

  private async texts(place: Chapter, query: string): Promise<Map<number, string>> {
    // Whole numbers as the names of an object's fields are always in rising order.
    const texts = await this.ask<Record<string, string>>(chapterOf(place), query);
    return new Map(Object.entries(texts).map(([verse, text]) => [Number(verse), text]));
  }

  private async place<T>(place: number[], query: string): Promise<T | false> {
    const found = await this.ask<object | false>(place, query);
    return found ? bibleWire.fromWire<T>(found) : false;
  }
}

export interface WireParallel {
  book: number;
  title: string;
  chapter: number;
  verse_start: number;
  verse_end: number;
  text: string;
}

const allBooks = Array.from({ length: 66 }, (_, index) => index + 1);
const chapterOf = ({ bookNumber, chapterNumber }: Chapter) => [bookNumber, chapterNumber];
