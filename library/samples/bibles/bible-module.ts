import Sqlite from 'better-sqlite3';
import { searchableText } from '../../../src/content/searchable-text';
import { bibleBooks, bookColor } from './bible-books';

export type Place = [book: number, chapter: number, verse: number];

export interface BibleText {
  /** Numbered as the translation counts them. */
  books: { number: number; title: string; shortname: string; color: number }[];
  /** In reading order. */
  verses: [...Place, markup: string][];
  /** Headings, each shown before the verse of its place. */
  superscripts: [...Place, markup: string][];
  /** For every book, present here or not, that the translation counts differently from the common order. */
  otherNumbers: [own: number, universal: number][];
}

/** The books of a translation that has all of them in the common order. */
export const allBooks = (): BibleText['books'] =>
  bibleBooks.map(([title, shortname], index) => ({ number: index + 1, title, shortname, color: bookColor(index + 1) }));

export function writeBible(db: Sqlite.Database, { books, verses, superscripts, otherNumbers }: BibleText): void {
  db.exec(`
    CREATE TABLE books (number INTEGER PRIMARY KEY, title TEXT, shortname TEXT, color INTEGER);
    CREATE TABLE scriptures (id INTEGER PRIMARY KEY, book INTEGER, chapter INTEGER, verse INTEGER, text TEXT);
    CREATE TABLE diff ("in" INTEGER PRIMARY KEY, "out" INTEGER);
    CREATE VIRTUAL TABLE scriptures_search USING fts5(
      book, chapter UNINDEXED, verse UNINDEXED, text, lower UNINDEXED, tokenize = 'unicode61 remove_diacritics 0'
    );`);
  const addBook = db.prepare('INSERT INTO books VALUES (@number, @title, @shortname, @color)');
  for (const book of books) addBook.run(book);
  const addDifference = db.prepare('INSERT INTO diff VALUES (?, ?)');
  for (const numbers of otherNumbers) addDifference.run(numbers);

  const addVerse = db.prepare('INSERT INTO scriptures (book, chapter, verse, text) VALUES (?, ?, ?, ?)');
  const addSearch = db.prepare('INSERT INTO scriptures_search VALUES (?, ?, ?, ?, ?)');
  for (const [book, chapter, verse, markup] of verses) {
    const { text, lower } = searchableText(markup);
    addVerse.run(book, chapter, verse, markup);
    addSearch.run(BigInt(book), BigInt(chapter), BigInt(verse), text, lower);
  }
  db.exec(`
    CREATE INDEX scriptures_place ON scriptures (book, chapter, verse);
    INSERT INTO scriptures_search (scriptures_search) VALUES ('optimize');`);

  if (!superscripts.length) return;
  db.exec('CREATE TABLE superscripts (book INTEGER, chapter INTEGER, verse INTEGER, text TEXT)');
  const addSuperscript = db.prepare('INSERT INTO superscripts VALUES (?, ?, ?, ?)');
  for (const superscript of superscripts) addSuperscript.run(superscript);
  db.exec('CREATE INDEX superscripts_place ON superscripts (book, chapter)');
}
