/*
 * Writes books of songs or poems, and files of music sheets, as SQLite modules, and holds small
 * books to write. `writeBook` goes from entry to language to verse in one transaction, and each
 * verse lands both in its table and, without markup, in the full-text index. The poems reuse the
 * languages of the songs, so both categories can be tested on the same texts.
 */
import { join } from 'node:path';
import Sqlite from 'better-sqlite3';

/** A song or poem: the columns of its table, and what it has in each language. */
export interface MadeEntry {
  /**
   * The keys become column names, so they must exist in the table of the category; columns left
   * out stay NULL, as with the writers of song 7.
   */
  columns: Record<string, unknown>;
  /**
   * Verses are keyed by their index, which may have gaps: song 10 has just 4 and 6.
   */
  languages: Record<string, { title: string; audiourl?: string; verses: Record<number, string> }>;
}
export type MadeBook = Record<number, MadeEntry>;

/**
 * Each key must equal the table name in its text, since `writeBook` inserts into a table named
 * after the category.
 */
const tables = {
  songs: 'songs (number INTEGER PRIMARY KEY, key TEXT, suffix TEXT, writer_text TEXT, writer_music TEXT)',
  poems: 'poems (number INTEGER PRIMARY KEY, writer TEXT)',
};

/** Writes a module file as the makers of modules do. */
export function writeBook(folder: string, name: string, category: keyof typeof tables, book: MadeBook): void {
  const db = new Sqlite(join(folder, name));
  db.exec(`
    CREATE TABLE ${tables[category]};
    CREATE TABLE titles (number INTEGER, language_code TEXT, title TEXT, audiourl TEXT);
    CREATE TABLE verses (number INTEGER, language_code TEXT, "index" INTEGER, text TEXT);
    CREATE VIRTUAL TABLE verses_search USING fts5(number, language_code, "index", text, lower UNINDEXED);`);
  const insert = (table: string, columns: Record<string, unknown>) => {
    // Quoted because `index` is a keyword in SQL.
    const names = Object.keys(columns).map((name) => `"${name}"`);
    const places = names.map(() => '?').join(', ');
    db.prepare(`INSERT INTO ${table} (${names.join(', ')}) VALUES (${places})`).run(Object.values(columns));
  };
  db.transaction(() => {
    // `Object.entries` gives the numbers as strings. The INTEGER columns turn "2" into 2, but the
    // full-text table has no column types and keeps the text.
    for (const [number, { columns, languages }] of Object.entries(book)) {
      insert(category, { number, ...columns });
      for (const [language_code, { title, audiourl = '', verses }] of Object.entries(languages)) {
        insert('titles', { number, language_code, title, audiourl });
        for (const [index, text] of Object.entries(verses)) {
          insert('verses', { number, language_code, index, text });
          // 'Love <i>you</i>, love it is' is indexed as 'Love you, love it is', next to a copy in
          // lower case.
          const plain = text.replace(/<[^>]*>/g, '');
          insert('verses_search', { number, language_code, index, text: plain, lower: plain.toLowerCase() });
        }
      }
    }
  })();
  db.close();
}

/**
 * A number may come several times, once for each key, as the table has no primary key.
 */
export function writeMusicsheets(folder: string, name: string, sheets: [number, string, string][]): void {
  const db = new Sqlite(join(folder, name));
  db.exec('CREATE TABLE musicsheets (number INTEGER, key TEXT, musicsheet TEXT)');
  for (const sheet of sheets) db.prepare('INSERT INTO musicsheets VALUES (?, ?, ?)').run(sheet);
  db.close();
}

/**
 * Counts from 1: `verses('Ein', 'Zwei')` gives `{ 1: 'Ein', 2: 'Zwei' }`.
 */
const verses = (...texts: string[]) => Object.fromEntries(texts.map((text, index) => [index + 1, text]));

/** Most of it is in English. */
export const madeSongs: MadeBook = {
  2: {
    columns: { key: '["G","D#"]', writer_text: 'Anna', writer_music: 'Bert' },
    languages: {
      de: { title: 'Hoffnung', audiourl: 'x', verses: verses('Ein Lied der Hoffnung$für dich', 'Zweite', 'Dritte') },
      en: { title: 'Hope', audiourl: 'x', verses: verses("I know God's love", 'Love <i>you</i>, love it is') },
    },
  },
  7: { columns: { key: 'none' }, languages: { fr: { title: 'Été', verses: verses('Bel été') }, de: { title: 'Sommer', verses: verses('Schöner Sommer') } } }, // prettier-ignore
  10: { columns: { key: '[]' }, languages: { en: { title: 'Dawn', verses: { 4: 'Four', 6: 'God is love' } } } },
  11: { columns: { key: '["A"]' }, languages: { en: { title: 'Noon', verses: verses('Noon') } } },
};

export const madePoems: MadeBook = {
  2: { columns: { writer: 'Anna' }, languages: madeSongs[2].languages },
  7: { columns: { writer: null }, languages: madeSongs[7].languages },
  10: { columns: { writer: 'Carl' }, languages: madeSongs[10].languages },
  11: { columns: { writer: 'Carl' }, languages: madeSongs[11].languages },
};
