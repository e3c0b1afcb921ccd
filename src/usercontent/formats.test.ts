/*
 * Pins down the stored form of user content, once for the tables of user.db and once for the
 * object databases of the web edition. Two tests start all services, read the schema back from the
 * storage and compare it line by line with the text lists. Two more write one record of each shape
 * through the services, read the raw rows, and compare them before and after removal. The clock is
 * faked for those, so times can be compared exactly. A changed expectation here means a changed
 * format for everything else that reads these stores.
 */
import { openDB, type IDBPDatabase } from 'idb';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { temporaryFolder } from '../../tests/stand-ins/temporary-folder';
import { nothingStored, startUserContent, type UserContentForm } from '../../tests/stand-ins/user-content';
import type { SqliteDatabase } from '../services/storage/sqlite';

// Backups, merges and other versions of the app read these tables and stores themselves.

const parent = temporaryFolder();
/**
 * Set anew before each test, so no test sees the records or tables of another.
 */
let folder: string;

beforeEach(() => {
  folder = nothingStored(parent);
});
// `stored` fakes the clock and does not put it back itself; this does so even when a test fails
// halfway.
afterEach(() => void vi.useRealTimers());

/** Starts all services and waits for their storage. */
async function opened(form: UserContentForm) {
  const { highlights, annotations, bookmarks, readMarks, readingList, history, notes } = startUserContent(form, folder);
  // The keys are the names of the object databases, not those of the services: `readMarks` writes
  // to `statistics` and `readingList` to `read`. The schema test opens the databases by these
  // keys.
  const services = { highlights, annotations, bookmarks, statistics: readMarks, read: readingList, history, notes };
  // Serves as the check for either form of storage: it looks at nothing, but `platformCheck` has
  // to have the storage open before it can be called.
  const nothing = async () => {};
  for (const service of Object.values(services)) await service.platformCheck(nothing, nothing);
  return services;
}

// Columns with their types; those of the primary key have a star.
const tables = `
annotations_bible: module INTEGER*, book INTEGER*, chapter INTEGER*, verse INTEGER*, text TEXT, deleted DATETIME, timestamp INTEGER, date DATE
annotations_kor: module INTEGER*, datetime TEXT*, translation INTEGER*, paragraph TEXT*, text TEXT, deleted DATETIME, timestamp INTEGER, date DATE
annotations_message: module INTEGER*, datetime TEXT*, translation INTEGER*, paragraph TEXT*, text TEXT, deleted DATETIME, timestamp INTEGER, date DATE
annotations_poems: module INTEGER*, number INTEGER*, language_code TEXT*, verse INTEGER*, text TEXT, deleted DATETIME, timestamp INTEGER, date DATE
annotations_songs: module INTEGER*, number INTEGER*, language_code TEXT*, verse INTEGER*, text TEXT, deleted DATETIME, timestamp INTEGER, date DATE
bookmarks_bible: module INTEGER*, book INTEGER*, chapter INTEGER*, verse INTEGER*, deleted DATETIME, timestamp INTEGER, date DATE
bookmarks_kor: module INTEGER*, datetime TEXT*, translation INTEGER*, paragraph TEXT*, deleted DATETIME, timestamp INTEGER, date DATE
bookmarks_message: module INTEGER*, datetime TEXT*, translation INTEGER*, paragraph TEXT*, deleted DATETIME, timestamp INTEGER, date DATE
bookmarks_poems: module INTEGER*, number INTEGER*, language_code TEXT*, verse INTEGER*, deleted DATETIME, timestamp INTEGER, date DATE
bookmarks_songs: module INTEGER*, number INTEGER*, language_code TEXT*, verse INTEGER*, deleted DATETIME, timestamp INTEGER, date DATE
categories: id INTEGER*, title TEXT, deleted DATETIME
highlights_bible: module INTEGER*, book INTEGER*, chapter INTEGER*, verse INTEGER*, indexes TEXT, text TEXT, deleted DATETIME, timestamp INTEGER, date DATE
highlights_kor: module INTEGER*, datetime TEXT*, translation INTEGER*, paragraph TEXT*, indexes TEXT, text TEXT, deleted DATETIME, timestamp INTEGER, date DATE
highlights_message: module INTEGER*, datetime TEXT*, translation INTEGER*, paragraph TEXT*, indexes TEXT, text TEXT, deleted DATETIME, timestamp INTEGER, date DATE
highlights_poems: module INTEGER*, number INTEGER*, language_code TEXT*, verse INTEGER*, indexes TEXT, text TEXT, deleted DATETIME, timestamp INTEGER, date DATE
highlights_songs: module INTEGER*, number INTEGER*, language_code TEXT*, verse INTEGER*, indexes TEXT, text TEXT, deleted DATETIME, timestamp INTEGER, date DATE
history: id TEXT*, timestamp INTEGER, deleted DATETIME, date DATE
history_bible: id TEXT, module INTEGER, book INTEGER, chapter INTEGER, verse INTEGER
history_kor: id TEXT, module INTEGER, datetime TEXT, translation INTEGER, paragraph TEXT
history_message: id TEXT, module INTEGER, datetime TEXT, translation INTEGER, paragraph TEXT
history_poems: id TEXT, module INTEGER, number INTEGER, language_code TEXT, verse INTEGER
history_songs: id TEXT, module INTEGER, number INTEGER, language_code TEXT, verse INTEGER
notes: id TEXT*, category INTEGER, title TEXT, text TEXT, html TEXT, scroll REAL, deleted DATETIME, timestamp INTEGER
notes_search: id, category, title, text, lower
notes_versions: id TEXT*, merged INTEGER, shared INTEGER
read: id TEXT*, timestamp INTEGER, deleted DATETIME
read_bible: id TEXT, module INTEGER, book INTEGER, chapter INTEGER, verse INTEGER
read_kor: id TEXT, module INTEGER, datetime TEXT, translation INTEGER, paragraph TEXT
read_message: id TEXT, module INTEGER, datetime TEXT, translation INTEGER, paragraph TEXT
read_poems: id TEXT, module INTEGER, number INTEGER, language_code TEXT, verse INTEGER
read_songs: id TEXT, module INTEGER, number INTEGER, language_code TEXT, verse INTEGER
statistics_bible: module INTEGER*, book INTEGER*, chapter INTEGER*, deleted DATETIME, timestamp INTEGER
statistics_kor: module INTEGER*, datetime TEXT*, translation INTEGER*, deleted DATETIME, timestamp INTEGER
statistics_message: module INTEGER*, datetime TEXT*, translation INTEGER*, deleted DATETIME, timestamp INTEGER
statistics_poems: module INTEGER*, number INTEGER*, language_code TEXT*, deleted DATETIME, timestamp INTEGER
statistics_songs: module INTEGER*, number INTEGER*, language_code TEXT*, deleted DATETIME, timestamp INTEGER
`;

it('makes the tables of user.db', async () => {
  const { history } = await opened('user.db');
  // Any service would do here, because all of them share the one user.db. `c.pk` is the column's
  // position in the primary key, counted from 1, and 0 outside it, so it works as a condition for
  // the star. The `trim` is for columns without a type, such as those of `notes_search`, which
  // would otherwise end in a space. The tables that full text search makes for itself, named
  // `notes_search_` and more, are left out.
  const columns = await history.platformCheck((db) =>
    db.all(`SELECT t.name AS "table", trim(c.name || ' ' || c.type) || iif(c.pk, '*', '') AS "column"
      FROM sqlite_master t JOIN pragma_table_info(t.name) c
      WHERE t.type = 'table' AND t.name NOT LIKE 'notes_search_%' ORDER BY t.name, c.cid`),
  );
  const found = new Map<string, string[]>();
  // Rows come sorted by table and then by column position, and a Map keeps the order of insertion,
  // so the lines below come out in the order of the expected list.
  for (const { table, column } of columns!) found.set(table, [...(found.get(table) ?? []), column]);
  expect([...found].map(([table, names]) => `${table}: ${names.join(', ')}`)).toEqual(tables.trim().split('\n'));
});

// Name, version, store: key path | indexes, each named by its fields.
const objectDatabases = `
highlights 4 bible: moduleId, bookNumber, chapterNumber, verseNumber | deleted | deleted, date | moduleId | moduleId, bookNumber, chapterNumber | timestamp
highlights 4 kor: moduleId, sermonDatetime, sermonTranslationId, verseNumber | deleted | deleted, date | moduleId | moduleId, sermonDatetime, sermonTranslationId | timestamp
highlights 4 message: moduleId, sermonDatetime, sermonTranslationId, verseNumber | deleted | deleted, date | moduleId | moduleId, sermonDatetime, sermonTranslationId | timestamp
highlights 4 poems: moduleId, poemNumber, poemLanguageCode, verseNumber | deleted | deleted, date | moduleId | moduleId, poemNumber, poemLanguageCode | timestamp
highlights 4 songs: moduleId, songNumber, songLanguageCode, verseNumber | deleted | deleted, date | moduleId | moduleId, songNumber | timestamp
annotations 4 bible: moduleId, bookNumber, chapterNumber, verseNumber | deleted | deleted, date | moduleId | moduleId, bookNumber, chapterNumber | timestamp
annotations 4 kor: moduleId, sermonDatetime, sermonTranslationId, verseNumber | deleted | deleted, date | moduleId | moduleId, sermonDatetime, sermonTranslationId | timestamp
annotations 4 message: moduleId, sermonDatetime, sermonTranslationId, verseNumber | deleted | deleted, date | moduleId | moduleId, sermonDatetime, sermonTranslationId | timestamp
annotations 4 poems: moduleId, poemNumber, poemLanguageCode, verseNumber | deleted | deleted, date | moduleId | moduleId, poemNumber, poemLanguageCode | timestamp
annotations 4 songs: moduleId, songNumber, songLanguageCode, verseNumber | deleted | deleted, date | moduleId | moduleId, songNumber | timestamp
bookmarks 4 bible: moduleId, bookNumber, chapterNumber, verseNumber | deleted | deleted, date | moduleId | moduleId, bookNumber, chapterNumber | timestamp
bookmarks 4 kor: moduleId, sermonDatetime, sermonTranslationId, verseNumber | deleted | deleted, date | moduleId | moduleId, sermonDatetime, sermonTranslationId | timestamp
bookmarks 4 message: moduleId, sermonDatetime, sermonTranslationId, verseNumber | deleted | deleted, date | moduleId | moduleId, sermonDatetime, sermonTranslationId | timestamp
bookmarks 4 poems: moduleId, poemNumber, poemLanguageCode, verseNumber | deleted | deleted, date | moduleId | moduleId, poemNumber, poemLanguageCode | timestamp
bookmarks 4 songs: moduleId, songNumber, songLanguageCode, verseNumber | deleted | deleted, date | moduleId | moduleId, songNumber | timestamp
statistics 3 bible: moduleId, bookNumber, chapterNumber | deleted | moduleId | moduleId, bookNumber
statistics 3 kor: moduleId, sermonDatetime, sermonTranslationId | deleted | moduleId | moduleId, sermonDatetime
statistics 3 message: moduleId, sermonDatetime, sermonTranslationId | deleted | moduleId | moduleId, sermonDatetime
statistics 3 poems: moduleId, poemNumber, poemLanguageCode | deleted | moduleId | moduleId, poemNumber
statistics 3 songs: moduleId, songNumber, songLanguageCode | deleted | moduleId | moduleId, songNumber
read 5 read: id | category, moduleId | category, moduleId, contentParams | category, timestamp | deleted | timestamp
history 3 history: id | category, moduleId | category, moduleId, contentParams | category, timestamp | deleted | deleted, date | timestamp
notes 6 categories: id | title
notes 6 notes: id | category | deleted | timestamp | title
`;

it('makes the object databases of the web edition', async () => {
  const lines = [];
  // The databases are visited in the order of the keys in `opened`, which is why the expected list
  // starts with highlights and ends with notes.
  for (const name of Object.keys(await opened('object databases'))) {
    // Opened without a version, a database keeps the one it has, so `db.version` is what the
    // service made. Were it missing, this would create an empty one of version 1 and its lines
    // would be absent from the result.
    const db = await openDB(name);
    for (const store of db.objectStoreNames) {
      // Store names and index names both come sorted from IndexedDB, not in the order of their
      // creation, so the expected lines are sorted too.
      const { keyPath, indexNames } = db.transaction(store).store;
      // A key path is a string or an array; wrapping and flattening makes `id` and `moduleId,
      // bookNumber` go through the same `join`.
      lines.push([`${name} ${db.version} ${store}: ${[keyPath].flat().join(', ')}`, ...indexNames].join(' | '));
    }
    // A connection left open would block a later deletion or upgrade of the same database.
    db.close();
  }
  expect(lines).toEqual(objectDatabases.trim().split('\n'));
});

/**
 * The verse names another language than the song does. That shows which one is stored: a highlight
 * goes to `en` and verse 3, while the history and the reading list keep `de` and `en-3` as given.
 */
const song = { songNumber: 8, songLanguageCode: 'de', verseNumber: 'en-3' };
/**
 * The paragraph is a number here, and `as never` lets it past the type check. Both forms must
 * store it as the text `12`.
 */
const sermon = { sermonDatetime: '65-1127B', sermonTranslationId: 2, verseNumber: 12 as never };

/** One record of each shape, as it lies in the store; every change a second after the last. */
async function stored(form: UserContentForm, removed: boolean): Promise<unknown[]> {
  // Only `Date` is faked; with faked timers the storage could wait forever for its own callbacks.
  // The quarter of a second shows that fractions are kept, and the late hour that the date is the
  // local one: west of Greenwich it is already the next day in UTC.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2024-03-01T23:30:00.250') });
  const { highlights, history, read, statistics } = await opened(form);
  // The colours are deliberately not in ascending order, so sorting them on the way to the store
  // would be noticed.
  await highlights.addHighlight('songs', 1, song, 'text', [2, 0]);
  await statistics.markAsRead('kor', 1, sermon);
  await history.addToHistory('message', 1, sermon);
  await read.addToRead('songs', 1, song);
  if (removed) {
    // A second later, the time of removal can be told from that of the addition.
    vi.setSystemTime(Date.now() + 1000);
    await highlights.removeHighlight('songs', 1, song);
    await statistics.markAsUnread('kor', 1, sermon);
    // History has no removal of a single visit, so the whole module is removed; it holds just this
    // one.
    await history.deleteByCategoryModule('message', 1);
    await read.removeFromRead('songs', 1, song);
  }
  // `platformCheck` gets a reader for each form and uses the one that fits the storage, so the
  // four reads below serve both forms.
  const rows = (table: string) => (db: SqliteDatabase) => db.all(`SELECT * FROM ${table}`);
  const records = (store: string) => (db: IDBPDatabase) => db.getAll(store);
  // The order of these reads is the order of the expected arrays. The `LEFT JOIN` keeps an entry
  // whose place row is gone, which an inner join would drop, and `USING` gives one `id` column
  // instead of two.
  return [
    ...(await highlights.platformCheck(rows('highlights_songs'), records('songs')))!,
    ...(await statistics.platformCheck(rows('statistics_kor'), records('kor')))!,
    ...(await history.platformCheck(rows('history LEFT JOIN history_message USING (id)'), records('history')))!,
    ...(await read.platformCheck(rows('read LEFT JOIN read_songs USING (id)'), records('read')))!,
  ];
}

/**
 * Ids are compared by their shape alone, anchored at both ends so that nothing may stand before or
 * after it.
 */
const id = expect.stringMatching(/^\d{13}-\d{6}$/);
/**
 * Times are stored in seconds. The .25 has an exact binary form, so the comparison needs no
 * tolerance, not even after adding 1.
 */
const time = new Date('2024-03-01T23:30:00.250').getTime() / 1000;
const date = '2024-03-01';

it('stores the same values in both', async () => {
  // `deleted: 0` marks a living record in every store, whatever its kind.
  const times = { deleted: 0, timestamp: time };
  // Marks have their place in the same row, entries in a second table under their id. Read marks
  // belong to a whole sermon, so the paragraph given with it is not stored. Read marks and the
  // reading list have no `date`; their tables have no such column.
  expect(await stored('user.db', false)).toEqual([
    { module: 1, number: 8, language_code: 'en', verse: 3, indexes: '[2,0]', text: 'text', ...times, date },
    { module: 1, datetime: '65-1127B', translation: 2, ...times },
    { id, ...times, date, module: 1, datetime: '65-1127B', translation: 2, paragraph: '12' },
    { id, ...times, module: 1, number: 8, language_code: 'de', verse: 'en-3' },
  ]);
  // The song's place as a highlight has it, with the language taken from the verse and the verse
  // as a number.
  const verse = { moduleId: 1, songNumber: 8, songLanguageCode: 'en', verseNumber: 3 };
  // The same values in another dress: `indexes` is an array here and JSON text in SQLite, and an
  // entry carries its place within the record as a list of category, module and parameters.
  expect(await stored('object databases', false)).toEqual([
    { ...verse, indexes: [2, 0], text: 'text', ...times, date },
    { moduleId: 1, sermonDatetime: '65-1127B', sermonTranslationId: 2, ...times },
    { id, category: 'message', moduleId: 1, contentParams: ['65-1127B', 2, '12'], ...times, date },
    { id, category: 'songs', moduleId: 1, contentParams: [8, 'de', 'en-3'], ...times },
  ]);
});

// A removed record is not dropped but emptied. A mark keeps its place, which is its key; an entry
// keeps its id and loses its place.
it('leaves of removed records what merging needs', async () => {
  // The time of removal goes to `deleted`, and `timestamp` falls to 0, so the two never both hold
  // a time here.
  const times = { deleted: time + 1, timestamp: 0 };
  // What the `LEFT JOIN` gives for an entry that no longer has a row in `history_message`.
  const noPlace = { module: null, datetime: null, translation: null, paragraph: null };
  expect(await stored('user.db', true)).toEqual([
    { module: 1, number: 8, language_code: 'en', verse: 3, indexes: '[]', text: '', ...times, date },
    { module: 1, datetime: '65-1127B', translation: 2, ...times },
    { id, ...times, date, ...noPlace },
    { id, ...times, module: null, number: null, language_code: null, verse: null },
  ]);
  // Object records have their place inside them, so there it is blanked instead of deleted with a
  // second row.
  const nowhere = { category: '', moduleId: 0, contentParams: [] };
  // The highlight has no date any more, unlike its row in user.db, while the visit keeps its date
  // in both forms.
  expect(await stored('object databases', true)).toEqual([
    { moduleId: 1, songNumber: 8, songLanguageCode: 'en', verseNumber: 3, indexes: [], text: '', ...times },
    { moduleId: 1, sermonDatetime: '65-1127B', sermonTranslationId: 2, ...times },
    { id, ...nowhere, ...times, date },
    { id, ...nowhere, ...times },
  ]);
});
