/*
 * Turns plain rows into a Bible module, an SQLite file with books, verses, a table of book numbers
 * and a full-text index, and offers two small Bibles as such rows. `writeBible` creates the tables
 * first and then fills them in one transaction, deriving the index from the verses, so a caller
 * never supplies it.
 */
import { join } from 'node:path';
import Sqlite from 'better-sqlite3';

export interface MadeBible {
  /** Book number, title, short name, colour. */
  books: [number, string, string, number][];
  /** Book, chapter, verse, text. */
  verses: [number, number, number, string][];
  /**
   * Left out, the file has no such table at all, whereas a missing `diff` still gives an empty
   * one.
   */
  superscripts?: [number, number, number, string][];
  /** Own book number, universal book number. */
  diff?: [number, number][];
}

/** Writes a module file as the makers of modules do. */
export function writeBible(folder: string, name: string, { books, verses, superscripts, diff }: MadeBible): void {
  // Opens the file if it is there already, and then CREATE TABLE fails, so a name can be written
  // once in a folder.
  const db = new Sqlite(join(folder, name));
  db.exec(`
    CREATE TABLE books (number INTEGER, title TEXT, shortname TEXT, color INTEGER);
    CREATE TABLE scriptures (book INTEGER, chapter INTEGER, verse INTEGER, text TEXT);
    CREATE TABLE diff ("in" INTEGER, "out" INTEGER);
    CREATE VIRTUAL TABLE scriptures_search USING fts5(book, chapter, verse, text, lower UNINDEXED);
    ${superscripts ? 'CREATE TABLE superscripts (book INTEGER, chapter INTEGER, verse INTEGER, text TEXT);' : ''}`);
  const insert = (table: string, rows: unknown[][]) => {
    // No rows means that no statement is prepared, so the call for `superscripts` does no harm
    // when that table was not created.
    for (const row of rows) db.prepare(`INSERT INTO ${table} VALUES (${row.map(() => '?').join(', ')})`).run(row);
  };
  db.transaction(() => {
    insert('books', books);
    insert('scriptures', verses);
    // The own number goes to "in" and the universal one to "out": `[22, 19]` makes book 22 of the
    // second Bible the Psalms, 19 in the first.
    insert('diff', diff ?? []);
    insert('superscripts', superscripts ?? []);
    // The index gets the words without their tags, `<i>lie</i>` as `lie`, while `scriptures` keeps
    // the markup.
    const plain = (text: string) => text.replace(/<[^>]*>/g, '');
    insert(
      'scriptures_search',
      verses.map(([book, chapter, verse, text]) => [book, chapter, verse, plain(text), plain(text).toLowerCase()]),
    );
  })();
  db.close();
}

/** The same few verses in two translations, of which the second numbers some books in its own way. */
export const madeBibles: Record<number, MadeBible> = {
  1: {
    books: [
      [1, 'Genesis', 'Gen', 0],
      [19, 'Psalms', 'Ps', 2],
      [43, 'John', 'Jn', 3],
      [66, 'Revelation', 'Rev', 4],
    ],
    verses: [
      ...Array.from({ length: 12 }, (_, chapter): [number, number, number, string] => [
        1,
        chapter + 1,
        1,
        `Chapter ${chapter + 1} of the beginning.`,
      ]),
      [19, 23, 1, 'The LORD is my shepherd.'],
      [19, 23, 2, 'He maketh me to <i>lie</i> down.'],
      [19, 23, 3, 'He restoreth my soul.'],
      [43, 3, 16, 'For God so loved the world.'],
      [43, 3, 17, 'For God sent not his Son to condemn the world; God, I say.'],
      [43, 3, 18, "He that believeth in God's love."],
    ],
  },
  2: {
    books: [
      [1, 'Genesi', 'Gn', 0],
      [22, 'Salmi', 'Sal', 2],
      [50, 'Giovanni', 'Gv', 3],
    ],
    verses: [
      [1, 1, 1, 'Nel principio.'],
      [22, 23, 1, 'Il Signore è il mio pastore.'],
      [22, 23, 2, 'Mi fa giacere.'],
      [50, 3, 16, 'Perché Dio ha tanto amato il mondo.'],
    ],
    superscripts: [[22, 23, 1, 'Salmo di Davide']],
    diff: [
      [22, 19],
      [50, 43],
      [67, 0],
    ],
  },
};
