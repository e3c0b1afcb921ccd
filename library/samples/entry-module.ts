import type Sqlite from 'better-sqlite3';
import { searchableText } from '../../src/content/searchable-text';
import type { SourceEntry } from './source-text';

/** A song or poem: the columns of its row, and what it has in each language. */
export interface EntryText {
  columns: Record<string, unknown>;
  languages: { code: string; title: string; audiourl: string; verses: string[] }[];
}

/** The first of the columns is the entry's number. */
export function writeEntries(db: Sqlite.Database, table: string, columns: string[], entries: EntryText[]): void {
  db.exec(`
    CREATE TABLE ${table} (number INTEGER PRIMARY KEY, ${columns.map((column) => `${column} TEXT`).join(', ')});
    CREATE TABLE titles (number INTEGER, language_code TEXT, title TEXT, audiourl TEXT,
      PRIMARY KEY (number, language_code));
    CREATE TABLE verses (number INTEGER, language_code TEXT, "index" INTEGER, text TEXT,
      PRIMARY KEY (number, language_code, "index"));
    CREATE VIRTUAL TABLE verses_search USING fts5(
      number UNINDEXED, language_code UNINDEXED, "index" UNINDEXED, text, lower UNINDEXED,
      tokenize = 'unicode61 remove_diacritics 0'
    );`);
  const addEntry = db.prepare(`INSERT INTO ${table} VALUES (@number, ${columns.map((column) => `@${column}`).join()})`);
  const addTitle = db.prepare('INSERT INTO titles VALUES (?, ?, ?, ?)');
  const addVerse = db.prepare('INSERT INTO verses VALUES (?, ?, ?, ?)');
  const addSearch = db.prepare('INSERT INTO verses_search VALUES (?, ?, ?, ?, ?)');
  for (const { columns, languages } of entries) {
    addEntry.run(columns);
    for (const { code, title, audiourl, verses } of languages) {
      addTitle.run(columns['number'], code, title, audiourl);
      for (const [index, text] of verses.entries()) {
        const place = [BigInt(columns['number'] as number), code, BigInt(index + 1)];
        addVerse.run(...place, text);
        const searched = searchableText(text);
        addSearch.run(...place, searched.text, searched.lower);
      }
    }
  }
}

/** In the sources a line such as "-- en Kettle" begins a language; below it stand the verses, one a line. */
export function readLanguages({ lines, fields }: SourceEntry): EntryText['languages'] {
  const languages: EntryText['languages'] = [];
  for (const line of lines) {
    const [, code, title] = /^-- ([a-z]{2}) (.+)$/.exec(line) ?? [];
    // Samples are recorded in their first language.
    if (code)
      languages.push({ code, title, audiourl: languages.length ? '' : (fields['recording'] ?? ''), verses: [] });
    // Lines of a verse are separated by "$" in module files.
    else languages.at(-1)!.verses.push(line.replaceAll(' / ', '$'));
  }
  return languages;
}
