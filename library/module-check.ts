import { existsSync } from 'node:fs';
import { basename } from 'node:path';
import Sqlite from 'better-sqlite3';
import type { EntryKind } from '../src/content/entries/entry-texts';
import { isLanguage, isNumber } from '../src/content/entries/entry-update';
import { assertTables, heldTypes } from '../src/content/open-files';
import type { CategoryKey } from '../src/services/content-address';
import { sermonKinds, type SermonCategory } from '../src/content/sermons/sermon-kinds';
import { poemKind } from '../src/content/poems/poems-module';
import { songKind } from '../src/content/songs/songs-module';
import type { ByContent } from './module-files';

/** Columns by table. */
type Tables = Record<string, string[]>;

const sermonTables = (category: SermonCategory): ByContent<Tables> => {
  const lists = {
    translations: ['id', 'title'],
    sermons: ['datetime', 'id_translation', ...Object.keys(sermonKinds[category].columns)],
  };
  const paragraphs = ['datetime', 'id_translation', 'number', 'text'];
  return {
    module: lists,
    content: { paragraphs },
    search: { ...lists, paragraphs: [...paragraphs, 'lower'] },
  };
};

const entryTables = ({ category, columns }: EntryKind): Tables => {
  const verses = ['number', 'language_code', 'index', 'text'];
  return {
    [category]: ['number', ...columns],
    titles: ['number', 'language_code', 'title', 'audiourl'],
    verses,
    verses_search: [...verses, 'lower'],
  };
};

/** What every module of a category has, by file. */
const needed: Record<CategoryKey, ByContent<Tables>> = {
  bible: {
    module: {
      books: ['number', 'title', 'shortname', 'color'],
      scriptures: ['book', 'chapter', 'verse', 'text'],
      scriptures_search: ['book', 'chapter', 'verse', 'text', 'lower'],
    },
  },
  message: sermonTables('message'),
  kor: sermonTables('kor'),
  songs: { module: entryTables(songKind), musicsheets: { musicsheets: ['number', 'key', 'musicsheet'] } },
  poems: { module: entryTables(poemKind) },
};

/** Fails with the reason when a module's files aren't what its category needs. */
export function checkModule(category: CategoryKey, files: ByContent<string>): void {
  for (const [content, file] of Object.entries(files)) {
    if (existsSync(file)) checkFile(file, needed[category][content]);
  }
}

/** What an update of songs or poems needs of a column, or the apps refuse it. */
const addresses = [
  ['language_code', isLanguage, 'a language is two lower-case letters, such as "en"'],
  ['number', isNumber, 'songs and poems have whole numbers, such as 12'],
] as const;

/** Fails with the reason when the apps could have a module, but no update of it. */
export function checkAddresses(category: CategoryKey, file: string): void {
  if (category !== 'songs' && category !== 'poems') return;
  const db = new Sqlite(file, { readonly: true });
  try {
    for (const [column, isRight, rule] of addresses) {
      const values = db.prepare(`SELECT ${column} FROM titles UNION SELECT ${column} FROM verses`).pluck().all();
      const wrong = values.find((value) => value !== null && !isRight(value));
      if (wrong === undefined) continue;
      const found = `"${column}" in ${basename(file)} has ${JSON.stringify(wrong)}`;
      throw new Error(`${found}, but ${rule}. Change it in each table that has this column`);
    }
  } finally {
    db.close();
  }
}

function checkFile(file: string, tables: Tables): void {
  const name = basename(file);
  const db = new Sqlite(file, { readonly: true });
  try {
    assertTables(db.prepare(heldTypes).pluck().all() as string[], name);
    for (const [table, columns] of Object.entries(tables)) {
      const made = db.prepare('SELECT sql FROM sqlite_master WHERE name = ?').pluck().get(table) as string | undefined;
      if (!made) throw new Error(`${name} has no table "${table}"`);
      const present = new Set(db.prepare('SELECT name FROM pragma_table_xinfo(?)').pluck().all(table));
      const missing = columns.find((column) => !present.has(column));
      if (missing) throw new Error(`the table "${table}" in ${name} has no column "${missing}"`);
      if (columns.includes('lower') && !/using\s+fts5/i.test(made))
        throw new Error(`the table "${table}" in ${name} is no full-text table (FTS5)`);
    }
  } catch (e) {
    throw e instanceof Sqlite.SqliteError ? new Error(`${name}: ${e.message}`) : e;
  } finally {
    db.close();
  }
}
