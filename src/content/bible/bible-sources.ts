import type { BibleContentParams } from '../../services/content-address';
import type { ModulesAndEntriesMeta } from '../category-service';
import type { ModuleRecord } from '../module-record';
import { InstalledSource, OnlineSource, type HistoryEntry, type ModuleSource } from '../module-source';
import { BibleFile } from './bible-file';
import { bibleWire, type BibleModuleDatabase, type BibleVerseTranslation } from './bible-module';
import { BibleOnline } from './bible-online';

export interface BibleMeta extends ModulesAndEntriesMeta {
  /** Titles by the module's own book numbers. */
  books: Map<number, string>;
}

export interface BibleHistoryEntry extends HistoryEntry {
  bookNumber: number | null;
  chapterNumber: number;
  verseNumber?: number;
  contentParams?: BibleContentParams;
}

/** The translations that can be read, and what spans several of them. */
export interface BibleSource extends ModuleSource<BibleModuleDatabase, BibleMeta> {
  /** One verse in every translation that has it. */
  getVerseTranslations(
    moduleId: number,
    book: number,
    chapter: number,
    verse: number,
  ): Promise<BibleVerseTranslation[]>;
}

export class InstalledBibles extends InstalledSource<BibleFile, BibleMeta> implements BibleSource {
  protected async open(id: number): Promise<BibleFile> {
    return new BibleFile(id, await this.shelf.openFiles(id), this.logger);
  }

  readMeta(modules: ModuleRecord[]): Promise<Map<number, BibleMeta>> {
    return readTitles(this, modules);
  }

  override async getHistoryEntriesReferences(entries: BibleHistoryEntry[]): Promise<HistoryEntry[]> {
    return super.getHistoryEntriesReferences(entries.filter(({ bookNumber }) => bookNumber != null));
  }

  protected async addReferences(module: BibleFile, entries: BibleHistoryEntry[]): Promise<void> {
    const books = await module.getBooksByNumbers(entries.map(({ bookNumber }) => bookNumber!));
    for (const entry of entries) {
      const { chapterNumber, verseNumber } = entry;
      const bookNumber = entry.bookNumber!;
      const book = books.get(bookNumber);
      if (!book) continue;
      entry.reference = `${book.shortname} ${chapterNumber}${verseNumber == null ? '' : `:${verseNumber}`}`;
      entry.contentParams = { bookNumber, bookTitle: book.title, chapterNumber, verseNumber: verseNumber ?? undefined };
    }
  }

  async getVerseTranslations(moduleId: number, book: number, chapter: number, verse: number) {
    const own = await this.getModule(moduleId);
    const universal = await own.getUniversalBookNumber(book);
    return this.fromEach((module) =>
      module === own ? module.getVerse(book, chapter, verse) : module.getVerseTranslation(universal, chapter, verse),
    );
  }
}

export class OnlineBibles extends OnlineSource<BibleOnline, BibleMeta> implements BibleSource {
  protected async open(id: number): Promise<BibleOnline> {
    return new BibleOnline(id, this.api);
  }

  readMeta(modules: ModuleRecord[]): Promise<Map<number, BibleMeta>> {
    return readTitles(this, modules);
  }

  async getVerseTranslations(...place: [number, number, number, number]): Promise<BibleVerseTranslation[]> {
    return (await this.api.ask<object[]>(place, 'translations')).map((one) => bibleWire.fromWire(one));
  }
}

async function readTitles(source: ModuleSource<BibleModuleDatabase>, modules: ModuleRecord[]) {
  const meta = new Map<number, BibleMeta>();
  for (const { id, title } of modules) {
    const books = await (await source.getModule(id)).getBooks();
    meta.set(id, { title, books: new Map(books.map((book) => [book.number, book.title])) });
  }
  return meta;
}
