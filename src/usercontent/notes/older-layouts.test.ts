/*
 * Checks that opening an older SQLite file or browser database brings it to the present layout
 * with its notes kept, and that a failing upgrade leaves the old state for another try. The tests
 * write an old layout directly, with better-sqlite3 or `openDB`, and then open it through the
 * service that `notesOn` builds. The upgraded layout is compared with one that the same service
 * makes from nothing. The SQLite file and the global `indexedDB` are shared, so each test begins
 * by replacing them.
 */
import 'fake-indexeddb/auto';
import { IDBFactory, IDBObjectStore } from 'fake-indexeddb';
import Sqlite from 'better-sqlite3';
import { openDB, type IDBPDatabase } from 'idb';
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { FolderDatabases } from '../../../host/folder-databases';
import { MemoryValues } from '../../../tests/stand-ins/memory-values';
import { datedNotes, oldestNotes } from '../../../tests/stand-ins/older-tables';
import { temporaryFolder } from '../../../tests/stand-ins/temporary-folder';
import type { SqliteConnection, Statement } from '../../platform/databases';
import { NoDatabases } from '../../platform/web/absent';
import { UserContentService } from '../../services/user-content';
import { allNotes } from './note';
import { NotesService } from './notes';

const folder = temporaryFolder();
const file = join(folder, 'user.db');

/** Fails once, at the statement of that number. */
class FailingDatabases extends FolderDatabases {
  constructor(private left: number) {
    super(folder);
  }

  override async open(name: string): Promise<SqliteConnection> {
    const connection = await super.open(name);
    const next = () => {
      // Reaches 0 once and then goes on below it, so later statements pass. With a number beyond
      // the last statement nothing fails.
      if (--this.left === 0) throw new Error('The disk is full');
    };
    return {
      all: async (sql, params) => (next(), connection.all(sql, params)),
      run: async (statements: Statement[]) => {
        let result = { changes: 0, lastId: 0 };
        // One statement per call, so that a failure can fall between two of a batch. The result is
        // that of the last.
        for (const statement of statements) {
          next();
          result = await connection.run([statement]);
        }
        return result;
      },
      close: () => connection.close(),
    };
  }
}

const notesOn = (databases: FolderDatabases | NoDatabases) =>
  new NotesService(new UserContentService(databases), new MemoryValues());

/**
 * Works on the file beside the service. The connection closes as soon as `use` returns, so `use`
 * must not be asynchronous.
 */
function withFile<T>(use: (db: Sqlite.Database) => T): T {
  const db = new Sqlite(file);
  db.pragma('foreign_keys = OFF');
  try {
    return use(db);
  } finally {
    db.close();
  }
}

/**
 * Sorted as strings, since an upgrade can create the tables in another order than a new file does.
 */
const schema = () =>
  withFile((db) =>
    db.prepare("SELECT name, sql FROM sqlite_master WHERE name IN ('notes', 'categories', 'notes_search')").all(),
  )
    .map(JSON.stringify as (row: unknown) => string)
    .sort();

/**
 * With `sqlite_master` included, a table or index left over from a failed upgrade shows as well.
 */
const everything = () =>
  withFile((db) => ['sqlite_master', 'notes', 'categories'].map((table) => db.prepare(`SELECT * FROM ${table}`).all()));

describe.each([
  ['without ids', oldestNotes],
  ['with unique titles', datedNotes('', '')],
  ['with unique titles and a place', datedNotes(', scroll REAL', '')],
  ['with unique titles, a place and a timestamp', datedNotes(', scroll REAL', ', timestamp INTEGER')],
])('user.db with notes %s', (_layout, sql) => {
  beforeEach(() => {
    rmSync(file, { force: true });
    withFile((db) => db.exec(sql));
    vi.spyOn(console, 'error').mockImplementation(() => {});
  });

  it('opens with all its notes, in the layout of today', async () => {
    const notes = notesOn(new FolderDatabases(folder));
    const listed = await notes.getCategoryNotes(allNotes);
    expect(listed.map(({ category, title, text, timestamp }) => [category, title, text, timestamp])).toEqual([
      [3, 'T', 'Größe', 1500000000.5],
      [5, 'T 1', 'two', 1500000000.5],
      [0, 'T 1 1', 'three', 1500000001],
      [0, 'U', '', 1500000002],
    ]);
    // The id is made of the time in milliseconds, 1500000000.5 seconds giving 1500000000500, and
    // six digits.
    expect(listed[0].id).toMatch(/^1500000000500-\d{6}$/);
    // Two of the notes have the same time, so here the digits must tell them apart.
    expect(new Set(listed.map(({ id }) => id))).toHaveLength(4);
    expect(await notes.getNote(listed[0].id)).toMatchObject({ category: 3, title: 'T', html: '<b>1</b>', scroll: 0 });
    expect((await notes.getCategories()).map(({ id }) => id)).toEqual([3, 5]);
    expect((await notes.searchFulltext(new Set(['P']), 'RÖ')).results).toHaveLength(1);
    await notes.deleteAllCategoryNotes(allNotes);

    const upgraded = schema();
    rmSync(file);
    await notesOn(new FolderDatabases(folder)).getCategories();
    expect(upgraded).toEqual(schema());
  });

  it('stays whole when the upgrade fails at any statement, and is upgraded the next time', async () => {
    const before = everything();
    const opens = (databases: FolderDatabases) =>
      notesOn(databases)
        .platformCheck(async () => true)
        .catch(() => false);
    let failures = 0;
    // Fails at statement 1, then at 2 and so on, each time on a file that the failure before left
    // unchanged. An upgrade that runs ten statements would fail ten times and open at the eleventh
    // try.
    while (!(await opens(new FailingDatabases(failures + 1)))) {
      expect(everything()).toEqual(before);
      failures++;
    }
    // Without a lower bound the test would also pass if no statement ever went through the failing
    // connection.
    expect(failures).toBeGreaterThan(8);
    expect(await notesOn(new FolderDatabases(folder)).getNoteIds()).toHaveLength(4);
  });
});

it.each([
  ['is an older one', 'DROP TABLE notes_search; CREATE VIRTUAL TABLE notes_search USING fts5 (id, title, text)'],
  ['knows them by row numbers', 'UPDATE notes_search SET id = rowid'],
  ['knows them twice', 'INSERT INTO notes_search SELECT * FROM notes_search'],
  ['has them in another category', 'UPDATE notes_search SET category = 99'],
])('finds the live notes again when the search table %s', async (_fault, sql) => {
  rmSync(file, { force: true });
  const notes = notesOn(new FolderDatabases(folder));
  const add = (title: string) => notes.addNote({ category: 0, title, text: 'Größe', html: '', scroll: 0 });
  const { id } = await add('Kept');
  await notes.deleteNote(await add('Deleted'));
  withFile((db) => db.exec(sql));
  // A new service has to put the search table right when it opens the file. The search is limited
  // to category 0, so a row left in category 99 would not be found.
  const { results } = await notesOn(new FolderDatabases(folder)).searchFulltext(new Set(['P']), 'RÖ', [0]);
  expect(results.map((result) => result.id)).toEqual([id]);
  // Exactly one row: the deleted note has not come back, and doubled rows are gone.
  expect(withFile((db) => db.prepare('SELECT id FROM notes_search').all())).toEqual([{ id }]);
});

describe.each([1, 2, 3, 4, 5])('the browser database of version %i', (version) => {
  const layout = (db: IDBPDatabase) => {
    const transaction = db.transaction(['notes', 'categories']);
    return [transaction.objectStore('notes'), transaction.objectStore('categories')].map((store) =>
      Array.from(store.indexNames, (name) => [name, store.index(name).keyPath, store.index(name).unique]),
    );
  };
  // Version 1 has numbers as ids and one title for all; later versions have texts as ids and the
  // titles T, T 1 and so on. `deleted` comes with version 3, `scroll` with 4, and `date` is called
  // `timestamp` from 5.
  const records = Array.from({ length: 4 }, (_, index) => ({
    id: version === 1 ? index + 1 : `${index}-${index}`,
    category: index % 2,
    title: version === 1 ? 'T' : `T${index ? ` ${index}` : ''}`,
    text: `text ${index}`,
    html: `html ${index}`,
    ...(version > 2 && { deleted: 0 }),
    ...(version > 3 && { scroll: 0.5 }),
    [version > 4 ? 'timestamp' : 'date']: 1500000000 + index,
  }));

  beforeEach(async () => {
    globalThis.indexedDB = new IDBFactory();
    // Comes before the database is built: the spy of a failing test sits on the prototype, which
    // the stores of a new factory share.
    vi.restoreAllMocks();
    vi.spyOn(console, 'error').mockImplementation(() => {});
    const db = await openDB('notes', version, {
      upgrade(made) {
        const categories = made.createObjectStore('categories', { keyPath: 'id', autoIncrement: true });
        categories.createIndex('title', 'title', { unique: true });
        const notes = made.createObjectStore('notes', { keyPath: 'id', autoIncrement: version === 1 });
        notes.createIndex('category', 'category');
        if (version > 1) notes.createIndex('title', 'title', { unique: true });
        if (version > 2) notes.createIndex('deleted', 'deleted');
        notes.createIndex(version > 4 ? 'timestamp' : 'date', version > 4 ? 'timestamp' : 'date');
      },
    });
    await db.add('categories', { title: 'Psalms', ...(version > 2 && { deleted: 0 }) });
    for (const record of records) await db.add('notes', record);
    // An open connection would hold up the upgrade.
    db.close();
  });

  it('opens with all its notes, in the layout of today', async () => {
    const notes = notesOn(new NoDatabases());
    expect((await notes.getCategories()).map(({ title }) => title)).toEqual(['Psalms']);
    const stored = (await notes.platformCheck(undefined, (db) => db.getAll('notes')))!;
    expect(stored.sort((a, b) => a.timestamp - b.timestamp)).toEqual(
      records.map(({ category, text, html }, index) => ({
        id: version === 1 ? expect.stringMatching(`^150000000${index}000-\\d{6}$`) : `${index}-${index}`,
        category,
        title: index ? `T ${index}` : 'T',
        text,
        html,
        scroll: version > 3 ? 0.5 : 0,
        deleted: 0,
        timestamp: 1500000000 + index,
      })),
    );
    const upgraded = await notes.platformCheck(undefined, async (db) => layout(db));
    // Without a new factory the second service would open the database just upgraded, and the
    // layout would be compared with itself.
    globalThis.indexedDB = new IDBFactory();
    expect(upgraded).toEqual(await notesOn(new NoDatabases()).platformCheck(undefined, async (db) => layout(db)));
  });

  it('stays whole when the upgrade fails, and is upgraded the next time', async () => {
    // Records of version 5 already have today's fields, so its upgrade is made to fail at an index
    // instead of a record.
    const failing = version < 5 ? 'put' : 'createIndex';
    const original = IDBObjectStore.prototype[failing] as (...args: unknown[]) => never;
    // For the older versions the third `put` fails, after two have gone through, so there is
    // something to undo. Once below 1, the counter lets later calls pass.
    let left = version < 5 ? 3 : 1;
    vi.spyOn(IDBObjectStore.prototype, failing).mockImplementation(function (this: IDBObjectStore, ...args: unknown[]) {
      if (left-- === 1) throw new DOMException('full', 'QuotaExceededError');
      return original.apply(this, args);
    });
    const notes = notesOn(new NoDatabases());
    await expect(notes.getNoteIds()).rejects.toThrow('Error opening DB');
    // Without a number `openDB` takes the version there is, so finding the old one shows that the
    // upgrade was undone.
    const db = await openDB('notes');
    expect([db.version, await db.getAll('notes')]).toEqual([version, records]);
    db.close();
    expect(await notes.getNoteIds()).toHaveLength(4);
  });
});
