/*
 * Writes SQLite files in layouts that older versions left, opens them through the services and
 * checks that the records can be read by the present methods. made runs the statements on a bare
 * file, startUserContent opens that file, and everything takes a picture of its tables for
 * comparison. A reading list that also held visits must come out as two separate lists. The last
 * test breaks the upgrade off at one point after another and expects the old tables to be whole
 * until it is done. All tests use one file, which is deleted before each of them.
 */
import Sqlite from 'better-sqlite3';
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { FolderDatabases } from '../../host/folder-databases';
import { killedApp } from '../../tests/stand-ins/killed-app';
import { MemoryValues } from '../../tests/stand-ins/memory-values';
import { combined, entries, marks, numbered, time } from '../../tests/stand-ins/older-tables';
import { temporaryFolder } from '../../tests/stand-ins/temporary-folder';
import { startUserContent } from '../../tests/stand-ins/user-content';
import { NoFiles } from '../platform/web/absent';
import { categoryKeys } from '../services/content-address';
import { UserContentService } from '../services/user-content';
import { HistoryService } from './history';
import { ReadService } from './reading-list';

const folder = temporaryFolder();
const file = join(folder, 'user.db');
const all = new Set(categoryKeys);
/** Makes the file by hand, as an older version left it. */
function made(...statements: string[]): void {
  const db = new Sqlite(file);
  // Rows can then go in without regard to what they refer to.
  db.pragma('foreign_keys = OFF');
  db.exec(statements.join(';'));
  db.close();
}

function everything(): unknown {
  const db = new Sqlite(file, { readonly: true });
  // The picture holds each table's definition as well as its rows, so an added column shows even
  // in an empty table. Sorting by name makes two pictures comparable.
  const tables = db.prepare("SELECT name, sql FROM sqlite_master WHERE type = 'table' ORDER BY name").all() as any[];
  const rows = tables.map(({ name, sql }) => [sql, db.prepare(`SELECT * FROM ${name}`).all()]);
  db.close();
  return rows;
}

beforeEach(() => {
  // With force, a file that isn't there is no error, as before the first test.
  rmSync(file, { force: true });
  vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(() => vi.restoreAllMocks());

/**
 * Each key is a column with its type and each value an SQL literal, so text brings its own single
 * quotes while numbers stand bare.
 */
const text = { 'indexes TEXT': "'[0,2]'", 'text TEXT': "'<hl-0>x</hl-0>'" };
const oldest = { ...text, 'date DATETIME': time };
const current = { ...text, 'deleted DATETIME': 0, 'timestamp INTEGER': time, 'date DATE': "'2015-07-01'" };

// A column that was added but not yet filled holds NULL, so the presence of a column doesn't prove
// that its values were carried over. In the last row bible is already in the present layout and
// the other four are in the oldest, so each table has to be judged by itself.
it.each<[string, string[]]>([
  ['without times of removal', marks('highlights', oldest)],
  ['with the time in the date', marks('highlights', { ...oldest, 'deleted DATETIME': 0 })],
  ['without dates', marks('highlights', { ...text, 'deleted DATETIME': 0, 'timestamp INTEGER': time })],
  [
    'whose new column an older version left empty when it was killed',
    marks('highlights', { ...oldest, 'deleted DATETIME': 'NULL' }),
  ],
  [
    'whose times an older version left in the date when it was killed',
    marks('highlights', { ...oldest, 'deleted DATETIME': 0, 'timestamp INTEGER': 'NULL' }),
  ],
  [
    'that an older version altered only in part',
    [...marks('highlights', current, ['bible']), ...marks('highlights', oldest, ['message', 'kor', 'songs', 'poems'])],
  ],
])('opens highlights %s', async (_layout, statements) => {
  made(...statements);
  const { highlights } = startUserContent('user.db', folder);
  expect(await highlights.getDates(all, 1)).toEqual([['2015-07-01', '2015-07-01']]);
  // One mark for each category. A NULL in deleted must count as not removed, or the marks of that
  // layout would be missing here.
  expect(await highlights.getListing(all, '2015-07-01', '2015-07-01')).toHaveLength(5);
  expect([...(await highlights.getSongsHighlights(1, 8))]).toEqual([
    ['en-3', { text: '<hl-0>x</hl-0>', indexes: [0, 2], timestamp: time }],
  ]);
  // Opening the upgraded file a second time must change neither a definition nor a row.
  const opened = everything();
  await startUserContent('user.db', folder).highlights.getCategories();
  expect(everything()).toEqual(opened);
});

it('opens the oldest annotations, bookmarks and read marks', async () => {
  made(
    ...marks('annotations', { 'text TEXT': "'it''s'", 'date DATETIME': time }),
    ...marks('bookmarks', { 'date DATETIME': time }),
    ...marks('statistics', { 'date DATETIME': time }),
  );
  const { annotations, bookmarks, readMarks } = startUserContent('user.db', folder);
  // The doubled quote in 'it''s' is SQL for a single one, so the text comes back as "it's".
  expect(await annotations.getPoemsAnnotations(1, 4, 'de')).toEqual(new Map([[1, { text: "it's", timestamp: time }]]));
  expect(await bookmarks.getListing(all, '2015-07-01', '2015-07-01')).toHaveLength(5);
  expect(await readMarks.getCategoryHomeRead('bible', 1)).toEqual(new Set(['43-1']));
  expect(await readMarks.getKorReadEntry(1, '65-1127B', 2)).toBe(true);
});

describe('a reading list that holds the history too', () => {
  // Numbered entries get new ids made of their time in milliseconds, a hyphen and six digits.
  // Entries that had ids keep them: 1-id, 3-id and 5-id stay in the reading list.
  it.each([
    ['numbered', numbered, new RegExp(`^${time * 1000}-\\d{6}$`)],
    ['with ids', combined, /^[135]-id$/],
  ])('is divided (%s)', async (_layout, statements, ids) => {
    made(...statements);
    const { readingList, history } = startUserContent('user.db', folder);
    // Whichever of the two is asked first, as after a restore.
    expect(await history.getDates(all, 1)).toEqual([['2015-07-01', '2015-07-01']]);
    const read = await readingList.getListing(all, 1, 0);
    // Sorted because a page of the reading list comes in no order.
    expect(read.map(({ category }) => category).sort()).toEqual(['bible', 'kor', 'poems']);
    for (const { id, timestamp } of read) expect([id, timestamp]).toEqual([expect.stringMatching(ids), time]);
    expect(await history.getListing(all, '2015-07-01', '2015-07-01')).toMatchObject([
      { category: 'message', contentParams: { sermonDatetime: '65-1127B', sermonTranslationId: 2 } },
      { category: 'songs', contentParams: { songNumber: 8, songLanguageCode: 'en' } },
    ]);
    // Emptying the reading list must leave the visits alone, which shows that the two no longer
    // share their rows.
    await readingList.deleteAllReadEntries();
    expect(await history.getCategories()).toEqual(new Set(['message', 'songs']));
  });

  it('keeps the traces of removed entries apart', async () => {
    made(...combined);
    const { readingList, history } = startUserContent('user.db', folder);
    await readingList.getCategories();
    // Builds the step for SQLite, the first argument of platformCheck. Entries still in use have 0
    // in deleted, so the condition finds just the traces.
    const removed = (table: string) => (db: { all(sql: string): Promise<unknown> }) =>
      db.all(`SELECT id, deleted FROM ${table} WHERE deleted > 0`);
    expect(await readingList.platformCheck(removed('read'))).toEqual([{ id: '7-id', deleted: time }]);
    expect(await history.platformCheck(removed('history'))).toEqual([{ id: '6-id', deleted: time }]);
  });
});

it('gives the visits of an older history their dates', async () => {
  // The table has a timestamp but no date column, so the listing by day finds the visits only when
  // the upgrade has worked their dates out.
  made(...entries('history', String, 'id TEXT PRIMARY KEY, timestamp INTEGER, deleted DATETIME', () => `${time}, 0`));
  const { history } = startUserContent('user.db', folder);
  expect(await history.getListing(all, '2015-07-01', '2015-07-01')).toHaveLength(5);
});

it('leaves the old tables whole when an upgrade breaks off, and does it again', async () => {
  const old = [...numbered, ...marks('highlights', oldest)];
  const untouched: boolean[] = [];
  // calls sets how far the app gets before it is killed. It grows by one each round, and the loop
  // ends with the first round that gets through without a kill.
  for (let killed = true, calls = 0; killed; calls++) {
    rmSync(file, { force: true });
    made(...old);
    const before = everything();
    const app = killedApp(new NoFiles(), new FolderDatabases(folder), calls);
    const userContent = new UserContentService(app.databases);
    const values = new MemoryValues();
    const list = new ReadService(userContent, values, new HistoryService(userContent, values));
    // A rejection is expected when the app is killed; what counts is the state of the file
    // afterwards.
    await list.getCategories().catch(() => {});
    killed = app.killed;
    await app.end();
    // Compared before the next start, which would upgrade the file and hide what the kill left
    // behind.
    if (killed) untouched.push(isDeepStrictEqual(everything(), before));
    const { readingList, history, highlights } = startUserContent('user.db', folder);
    // A fresh start must finish the work wherever the last one stopped: three entries make one
    // page, and the two visits are in the history.
    expect(await readingList.getPageCount(all)).toBe(1);
    expect(await readingList.getListing(all, 1, 0)).toHaveLength(3);
    expect(await history.getCategories()).toEqual(new Set(['message', 'songs']));
    expect((await highlights.getCategories()).size).toBe(5);
  }
  // Only the last kill came after the upgrade.
  expect(untouched.length).toBeGreaterThan(8);
  // With nine kills, for example, the first eight must be true and the ninth false, so indexOf
  // gives 8. A half-done upgrade would put a false earlier.
  expect(untouched.indexOf(false)).toBe(untouched.length - 1);
});
