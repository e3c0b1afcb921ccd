import type { BibleContentParams } from '../../services/content-address';
import type { SearchFlags } from '../../services/search-text';
import { InstalledModule, NotThere, type SearchTable } from '../module-database';
import { once } from '../../services/once';
import {
  noBook,
  type BibleBook,
  type BibleModuleDatabase,
  type BibleSearchOutput,
  type BibleSearchResult,
  type ChapterPosition,
  type ParallelVerse,
  type TSKBase,
  type VersePosition,
} from './bible-module';
import { placeholders } from '../../services/storage/sqlite';

type Chapter = Pick<BibleContentParams, 'bookNumber' | 'chapterNumber'>;

/** A full-text table keeps whatever type its maker put in. */
const whole = (column: string) => `CAST(${column} AS INTEGER)`;

type Numbers = ReadonlyMap<number, number>;

/** A book keeps its number unless the module's table of differences says otherwise, or gives the number to another. */
const renumbered = (book: number, numbers: Numbers, back: Numbers): number =>
  numbers.get(book) ?? (back.has(book) ? noBook : book);

const searchTable: SearchTable = {
  name: 'scriptures_search',
  file: 'module',
  place: 'book, chapter, verse',
  order: ['book', 'chapter', 'verse'].map(whole).join(', '),
};

/** A translation whose file lies on this device. */
export class BibleFile extends InstalledModule implements BibleModuleDatabase {
  getBooks = once(async (): Promise<BibleBook[]> => {
    const chapters = await this.chapters();
    const { universal } = await this.differences();
    const books = await this.rows<BibleBook>('SELECT number, title, shortname, color FROM books ORDER BY rowid');
    return books.map((book) => ({
      ...book,
      ...(universal.has(book.number) ? { universal: universal.get(book.number) } : {}),
      chapters: chapters.get(book.number)?.length ?? null,
    }));
  });

  /** Each book's chapters, in the order of their numbers. */
  private readonly chapters = once(async () => {
    const rows = await this.rows(
      'SELECT book, json_group_array(DISTINCT chapter) AS chapters FROM scriptures WHERE chapter IS NOT NULL GROUP BY book',
    );
    const books = rows.map(({ book, chapters }): [number, number[]] => [
      Number(book),
      (JSON.parse(chapters) as unknown[]).map(Number).sort((a, b) => a - b),
    ]);
    return new Map(books.sort(([a], [b]) => a - b));
  });

  /** The tables that only some modules have. */
  private readonly tables = once(async () => {
    const rows = await this.rows(
      "SELECT name FROM sqlite_master WHERE type = 'table' AND name IN ('diff', 'superscripts')",
    );
    return new Set(rows.map((row) => row['name'] as string));
  });

  /** Universal book numbers by this module's, and the other way round, where they differ. */
  private readonly differences = once(async () => {
    const rows = (await this.tables()).has('diff')
      ? await this.rows('SELECT "in", "out" FROM diff ORDER BY rowid')
      : [];
    const pairs = rows.map((row) => [Number(row['in']), Number(row['out'])] as const);
    // The first of several rows counts. Books without a universal number don't stand in for each other.
    pairs.reverse().push([noBook, noBook]);
    return { universal: new Map(pairs), own: new Map(pairs.map(([own, universal]) => [universal, own])) };
  });

  async getChapters(book: number): Promise<number[]> {
    return (await this.chapters()).get(book) ?? [];
  }

  async getVersesNumbers(book: number, chapter: number): Promise<number[]> {
    const rows = await this.rows('SELECT verse FROM scriptures WHERE book = ? AND chapter = ? ORDER BY rowid', [
      book,
      chapter,
    ]);
    return rows.map((row) => row['verse'] as number);
  }

  async getVerses({ bookNumber, chapterNumber }: Chapter): Promise<Map<number, string>> {
    return this.texts('scriptures', bookNumber, chapterNumber);
  }

  async getVersesSuperscripts({ bookNumber, chapterNumber }: Chapter): Promise<Map<number, string>> {
    return (await this.tables()).has('superscripts')
      ? this.texts('superscripts', bookNumber, chapterNumber)
      : new Map<number, string>();
  }

  async getUniversalBookNumber(book: number): Promise<number> {
    const { universal, own } = await this.differences();
    return renumbered(book, universal, own);
  }

  async getBookRange(books: number[]): Promise<number[]> {
    const { universal, own } = await this.differences();
    return books.map((book) => renumbered(book, own, universal));
  }

  async getReadContentParams({ bookNumber }: Pick<BibleContentParams, 'bookNumber'>) {
    const [own] = await this.getBookRange([bookNumber]);
    const book = (await this.getBooksByNumbers([own])).get(own);
    if (!book) throw new NotThere(`Bible ${this.id} has no book ${own}`);
    return { bookNumber: own, bookTitle: book.title };
  }

  async getChapterTranslation({ bookNumber, chapterNumber }: Chapter): Promise<ChapterPosition> {
    return { ...(await this.getReadContentParams({ bookNumber })), chapterNumber };
  }

  /** The books among these that the module has, by their number. */
  async getBooksByNumbers(numbers: number[]): Promise<Map<number, Pick<BibleBook, 'shortname' | 'title'>>> {
    const books = await this.getBooks();
    return new Map(books.filter(({ number }) => numbers.includes(number)).map((book) => [book.number, book]));
  }

  /** A verse of a universal book, when the module has it. */
  async getVerseTranslation(
    universalBook: number,
    chapter: number,
    verse: number,
  ): Promise<(VersePosition & { verseText: string }) | undefined> {
    const [own] = await this.getBookRange([universalBook]);
    return this.getVerse(own, chapter, verse);
  }

  async getVerse(
    book: number,
    chapter: number,
    verse: number,
  ): Promise<(VersePosition & { verseText: string }) | undefined> {
    const [found] = await this.rows<VersePosition & { verseText: string }>(
      `SELECT s.book AS bookNumber, b.title AS bookTitle, s.chapter AS chapterNumber, s.verse AS verseNumber,
        s.text AS verseText
      FROM scriptures s LEFT JOIN books b ON b.number = s.book WHERE s.book = ? AND s.chapter = ? AND s.verse = ?`,
      [book, chapter, verse],
    );
    return found;
  }

  getPreviousChapter = (place: Chapter) => this.neighbouringChapter(place, -1);
  getNextChapter = (place: Chapter) => this.neighbouringChapter(place, 1);
  getPreviousVerse = (book: number, chapter: number, verse: number) => this.neighbouringVerse(book, chapter, verse, -1);
  getNextVerse = (book: number, chapter: number, verse: number) => this.neighbouringVerse(book, chapter, verse, 1);

  async getVerseParallels(
    references: TSKBase | undefined,
    book: number,
    chapter: number,
    verse: number,
  ): Promise<ParallelVerse[]> {
    const places = references?.[await this.getUniversalBookNumber(book)]?.[chapter]?.[verse] ?? [];
    if (!places.length) return [];
    const books = await this.getBookRange(places.map(([index]) => index + 1));
    const rows = places.map(([, ...passage], at) => `(${[at, books[at], ...passage].map(Number).join(', ')})`);
    const texts = await this.rows(
      `WITH places (at, book, chapter, first, last) AS (VALUES ${rows.join(', ')})
      SELECT at, s.text, b.title FROM places p
      JOIN scriptures s ON s.book = p.book AND s.chapter = p.chapter AND s.verse BETWEEN p.first AND p.last
      LEFT JOIN books b ON b.number = s.book ORDER BY at, s.rowid`,
    );
    return places.flatMap(([, chapterNumber, first, last], at) => {
      const passage = texts.filter((row) => row['at'] === at);
      if (!passage.length) return [];
      const verseNumber = last > first ? `${first}-${last}` : first;
      const verseText = passage.map((row) => row['text']).join('<br>');
      return { bookNumber: books[at], bookTitle: passage[0]['title'], chapterNumber, verseNumber, verseText };
    });
  }

  async searchFulltext(flags: SearchFlags, text: string, books: number[] = []): Promise<BibleSearchOutput> {
    const titles = new Map((await this.getBooks()).map((book) => [book.number, book.title]));
    const results: BibleSearchResult[] = [];
    const filter = books.length === 66 ? [] : books;
    await this.eachHit(
      searchTable,
      flags,
      text,
      (rows) => {
        for (const { row, book, chapter, verse, relevance } of rows) {
          const bookNumber = Number(book);
          const bookTitle = titles.get(bookNumber) ?? '';
          results.push({
            bookNumber,
            bookTitle,
            chapterNumber: Number(chapter),
            verseNumber: Number(verse),
            metaInfo: `${bookTitle} ${chapter}:${verse}`,
            ...(relevance === undefined ? {} : { relevance }),
            row,
          });
        }
      },
      filter.length ? [`${whole('book')} IN (${placeholders(filter)})`, filter] : undefined,
    );
    return { results, books: booksWithHits(results), accentsCount: await this.accentsCount(searchTable) };
  }

  readHits(results: BibleSearchResult[], flags: SearchFlags, text: string): Promise<void> {
    return this.readHitTexts('bible', searchTable, results, flags, text);
  }

  private async texts(table: string, book: number, chapter: number): Promise<Map<number, string>> {
    const sql = `SELECT verse, text FROM ${table} WHERE book = ? AND chapter = ? ORDER BY rowid`;
    return new Map((await this.rows(sql, [book, chapter])).map(({ verse, text }) => [verse, text]));
  }

  private async neighbouringChapter(place: Chapter, step: 1 | -1): Promise<ChapterPosition | false> {
    const chapters = await this.chapters();
    const inBook = chapters.get(place.bookNumber) ?? [];
    const books = [...chapters.keys()];
    const beyond = (numbers: number[], from: number) =>
      step > 0 ? numbers.find((number) => number > from) : numbers.findLast((number) => number < from);
    let bookNumber: number | undefined = place.bookNumber;
    let chapterNumber = beyond(inBook, place.chapterNumber);
    if (chapterNumber === undefined) {
      bookNumber = beyond(books, place.bookNumber);
      if (bookNumber === undefined) return false;
      chapterNumber = chapters.get(bookNumber)!.at(step > 0 ? 0 : -1)!;
    }
    const bookTitle = (await this.getBooksByNumbers([bookNumber])).get(bookNumber)?.title ?? '';
    return { bookNumber, bookTitle, chapterNumber };
  }

  /** Verses stand one after the other in the table, whatever their chapter or book. Rows can be missing or empty. */
  private async neighbouringVerse(book: number, chapter: number, verse: number, step: 1 | -1) {
    const [found] = await this.rows<VersePosition>(
      `SELECT s.book AS bookNumber, b.title AS bookTitle, s.chapter AS chapterNumber, s.verse AS verseNumber
      FROM scriptures s LEFT JOIN books b ON b.number = s.book
      WHERE s.rowid ${step > 0 ? '>' : '<'} (
        SELECT rowid FROM scriptures WHERE book = ? AND chapter = ? AND verse = ? LIMIT 1
      ) AND s.book + s.chapter + s.verse IS NOT NULL ORDER BY s.rowid ${step > 0 ? 'ASC' : 'DESC'} LIMIT 1`,
      [book, chapter, verse],
    );
    return found ?? false;
  }
}

function booksWithHits(results: BibleSearchResult[]): BibleSearchOutput['books'] {
  const titles = new Map(results.map(({ bookNumber, bookTitle }) => [bookNumber, bookTitle]));
  const inOrder = [...titles].sort((a, b) => a[0] - b[0]).map(([, title]) => title);
  return [...new Set(inOrder)].map((book) => ({ book, show: false }));
}
