import { composed } from '../../services/search-text';
import type { Layout, SqliteDatabase, SqliteUpgrade } from '../../services/storage/sqlite';
import type { TableForm } from '../storage/user-storage';
import { distinctIds } from '../user-content-id';
import { uniqueTitle } from './note';

/*
 * Columns, their order and their types are a file format: backups and other versions of the app read these tables.
 * `notes` must not get an index either. Earlier versions take a second one for a sign of their own older layout.
 */
const createNotes = `CREATE TABLE IF NOT EXISTS notes (
  id TEXT PRIMARY KEY, category INTEGER, title TEXT, text TEXT, html TEXT, scroll REAL, deleted DATETIME,
  timestamp INTEGER, FOREIGN KEY (category) REFERENCES categories (id))`;
const createCategories =
  'CREATE TABLE IF NOT EXISTS categories (id INTEGER PRIMARY KEY, title TEXT UNIQUE, deleted DATETIME)';
/** One row for every live note. `lower` is there because SQLite lower-cases nothing but A to Z. */
const createSearch = `CREATE VIRTUAL TABLE IF NOT EXISTS notes_search
  USING fts5 (id, category, title, text, lower, tokenize = 'unicode61')`;

/** Its columns `text` and `lower`. */
export function searchedText(text: string): [text: string, lower: string] {
  const whole = composed(text);
  return [whole, whole.toLowerCase()];
}

/** What merging remembers of the notes. The sum of their words lies in `merged`, which the last release wants. */
const createVersions =
  'CREATE TABLE IF NOT EXISTS notes_versions (id TEXT PRIMARY KEY, merged INTEGER, shared INTEGER)';

/** The category, or none when it no longer exists: a foreign key would refuse the note. */
const knownCategory = '(SELECT id FROM categories WHERE id = notes_older.category)';

/** The texts of a note, none of them missing. */
const texts = "coalesce(text, ''), coalesce(html, '')";

export const noteTables: TableForm = { isSetUp, setUp };

type Readable = Pick<SqliteDatabase, 'all'>;

async function isSetUp(layout: Layout, db: Readable): Promise<boolean> {
  const notes = layout.get('notes');
  const isCurrent = notes?.includes('deleted') && !notes.includes('date') && layout.has('notes_versions');
  return !!isCurrent && (await isSearchable(db));
}

/** Makes missing tables and brings those of any earlier version to today's layout. */
async function setUp(db: SqliteUpgrade): Promise<void> {
  await db.batch([createCategories, createNotes, createSearch, createVersions]);
  const columns = await columnsOf(db, 'notes');
  const older = columns.has('date');
  if (!columns.has('deleted')) await rebuildOldest(db);
  else if (older) await rebuildDated(db, columns.has('timestamp') ? 'coalesce(timestamp, date)' : 'date');
  if (older || !(await isSearchable(db))) await rebuildSearch(db);
}

/**
 * Earlier versions could leave a search table that knows notes by their row numbers, only some of them, some twice, or
 * under a category that they have left.
 */
async function isSearchable(db: Readable): Promise<boolean> {
  if (!(await columnsOf(db, 'notes_search')).has('lower')) return false;
  const [{ live, rows, right }] = await db.all(
    `SELECT (SELECT count(*) FROM notes WHERE deleted = 0) AS live, count(*) AS rows, count(DISTINCT notes.id) AS "right"
     FROM notes_search AS search
     LEFT JOIN notes ON notes.id = search.id AND notes.category IS search.category AND notes.deleted = 0`,
  );
  return rows === live && right === live;
}

async function columnsOf(db: Readable, table: string): Promise<Set<string>> {
  return new Set((await db.all(`PRAGMA table_info(${table})`)).map((column) => column['name'] as string));
}

/** Notes with ids of their own, unique titles, and the time of their last change in `date`. */
async function rebuildDated(db: SqliteUpgrade, changed: string): Promise<void> {
  await db.batch([
    'ALTER TABLE notes RENAME TO notes_older',
    createNotes,
    `INSERT INTO notes SELECT id, ${knownCategory}, title, ${texts}, 0, deleted, ${changed} FROM notes_older`,
    'DROP TABLE notes_older',
  ]);
}

/** Notes without ids or unique titles, whose category is the row id of one. */
async function rebuildOldest(db: SqliteUpgrade): Promise<void> {
  await db.batch([
    'ALTER TABLE notes RENAME TO notes_older',
    'ALTER TABLE categories RENAME TO categories_older',
    createCategories,
    createNotes,
  ]);

  const categories = new Set<string>();
  for (const { row, title } of await db.all('SELECT rowid AS row, title FROM categories_older')) {
    const unique = await uniqueTitle(title ?? '', (candidate) => categories.has(candidate));
    categories.add(unique);
    await db.query('INSERT INTO categories VALUES (?, ?, 0)', [row, unique]);
  }

  const newId = distinctIds();
  const titles = new Set<string>();
  for (const { row, title, date } of await db.all('SELECT rowid AS row, title, date FROM notes_older')) {
    const unique = await uniqueTitle(title ?? '', (candidate) => titles.has(candidate));
    titles.add(unique);
    await db.query(
      `INSERT INTO notes SELECT ?, ${knownCategory}, ?, ${texts}, 0, 0, date FROM notes_older WHERE rowid = ?`,
      [newId(date * 1000), unique, row],
    );
  }
  await db.batch(['DROP TABLE notes_older', 'DROP TABLE categories_older']);
}

async function rebuildSearch(db: SqliteUpgrade): Promise<void> {
  await db.batch(['DROP TABLE notes_search', createSearch]);
  const live = await db.all(
    "SELECT id, category, title, coalesce(text, '') AS text FROM notes WHERE deleted = 0 ORDER BY rowid",
  );
  for (const { id, category, title, text } of live) {
    await db.query('INSERT INTO notes_search VALUES (?, ?, ?, ?, ?)', [id, category, title, ...searchedText(text)]);
  }
}
