/*
 * Builds IndexedDB databases in the layouts of earlier versions, opens them through the services
 * that startUserContent gives, and checks that the records come back in the present layout. The
 * tests share one course: made writes and closes a database, a fresh service opens and thereby
 * upgrades it, and platformCheck then looks at the stores directly. marks supplies key paths and
 * records for highlights and read marks, while history and reading lists are written out in place.
 * The same database names return from test to test, so each test relies on beforeEach to start
 * with nothing stored.
 */
import { openDB } from 'idb';
import { beforeEach, expect, it, vi } from 'vitest';
import { nothingStored, startUserContent } from '../../tests/stand-ins/user-content';
import { temporaryFolder } from '../../tests/stand-ins/temporary-folder';
import { categoryKeys } from '../services/content-address';

const folder = temporaryFolder();
const all = new Set(categoryKeys);
/** Half an hour before midnight. */
const time = new Date('2015-07-01T23:30:00').getTime() / 1000 + 0.25;

/**
 * Indexes are given by name alone, since made derives the key path from the name.
 */
interface OldStore {
  keyPath: string | string[];
  indexes: string[];
  records: object[];
}

/** Makes a database by hand, as an older version left it. */
async function made(name: string, version: number, stores: Record<string, OldStore>): Promise<void> {
  const db = await openDB(name, version, {
    upgrade(db) {
      for (const [store, { keyPath, indexes, records }] of Object.entries(stores)) {
        const made = db.createObjectStore(store, { keyPath });
        // A name with a comma stands for a compound index: 'moduleId, songNumber' gets the key
        // path ['moduleId', 'songNumber'], while 'date' stays a plain string.
        for (const index of indexes) made.createIndex(index, index.includes(',') ? index.split(', ') : index);
        // The puts need no await: they belong to the upgrade transaction, and openDB resolves only
        // once that has completed.
        for (const record of records) void made.put(record);
      }
    },
  });
  // A connection left open would hold up the later upgrade to a higher version.
  db.close();
}

const places = {
  bible: { bookNumber: 43, chapterNumber: 3, verseNumber: 16 },
  message: { sermonDatetime: '65-1127B', sermonTranslationId: 2, verseNumber: '12' },
  kor: { sermonDatetime: '65-1127B', sermonTranslationId: 2, verseNumber: '12' },
  songs: { songNumber: 8, songLanguageCode: 'en', verseNumber: 3 },
  poems: { poemNumber: 4, poemLanguageCode: 'de', verseNumber: 1 },
};

/** One mark in each category. */
function marks(keys: 2 | 3, indexes: string[], rest: object): Record<string, OldStore> {
  return Object.fromEntries(
    categoryKeys.map((category) => {
      // With 3 keys, bible gives moduleId, bookNumber, chapterNumber and verseNumber; with 2 the
      // verse falls away. The order of the properties in places is therefore the order of the key.
      const place = Object.entries({ moduleId: 1, ...places[category] }).slice(0, keys + 1);
      const keyPath = place.map(([name]) => name);
      // With 3 keys this is 'moduleId, bookNumber, chapterNumber' for bible but only 'moduleId,
      // songNumber' for songs; with 2 keys it is the module and the first key in each category.
      const unit = keyPath.slice(0, keys === 2 || category === 'songs' ? 2 : 3).join(', ');
      const records = [{ ...Object.fromEntries(place), ...rest }];
      return [category, { keyPath, indexes: [...indexes, 'moduleId', unit], records }];
    }),
  );
}

/**
 * IndexedDB keeps indexNames sorted, so the expected lists are alphabetical, whatever order the
 * indexes were created in.
 */
const indexNames = (store: string) => async (db: { transaction(name: string): any }) =>
  Array.from(db.transaction(store).store.indexNames as string[]);

beforeEach(() => void nothingStored(folder));

const highlight = { text: '<hl-0>x</hl-0>', indexes: [0, 2] };

// The seconds change their column: versions 1 and 2 hold them in date, version 3 holds them in
// timestamp and the day in date.
it.each<[version: number, indexes: string[], rest: object]>([
  [1, ['date'], { date: time }],
  [2, ['deleted', 'date'], { deleted: 0, date: time }],
  [3, ['deleted', 'timestamp', 'date'], { deleted: 0, timestamp: time, date: '2015-07-01' }],
])('opens highlights of version %i', async (version, indexes, rest) => {
  await made('highlights', version, marks(3, indexes, { ...highlight, ...rest }));
  const { highlights } = startUserContent('object databases', folder);
  expect(await highlights.getSongsHighlights(1, 8)).toEqual(new Map([['en-3', { ...highlight, timestamp: time }]]));
  // The time was parsed as local time, so the day has to be local too: west of Greenwich, 23:30 is
  // already 2 July in UTC.
  expect(await highlights.getDates(all, 1)).toEqual([['2015-07-01', '2015-07-01']]);
  expect(await highlights.getListing(all, '2015-07-01', '2015-07-01')).toHaveLength(5);
  // The plain 'date' index gives way to 'deleted, date', and 'deleted' and 'timestamp' are there
  // whichever version the database came from.
  expect(await highlights.platformCheck(undefined, indexNames('songs'))).toEqual([
    'deleted',
    'deleted, date',
    'moduleId',
    'moduleId, songNumber',
    'timestamp',
  ]);
});

it('lists no highlight that was removed in version 2', async () => {
  await made('highlights', 2, marks(3, ['deleted', 'date'], { text: '', indexes: [], deleted: time + 1, date: time }));
  const { highlights } = startUserContent('object databases', folder);
  expect(await highlights.getDates(all, 1)).toEqual([]);
  // A removed mark stays in the store as a trace that keeps its time of removal, while its own
  // timestamp becomes 0 and its date goes.
  expect(await highlights.platformCheck(undefined, (db) => db.getAll('poems'))).toEqual([
    { moduleId: 1, ...places.poems, text: '', indexes: [], deleted: time + 1, timestamp: 0 },
  ]);
});

it('leaves a database as it was when its upgrade fails, and does it again', async () => {
  await made('highlights', 1, marks(3, ['date'], { ...highlight, date: time }));
  const put = IDBObjectStore.prototype.put;
  // !left-- is false at 3, 2 and 1 and true at 0, so the fourth put aborts the transaction; below
  // zero it is false again.
  let left = 3;
  vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(function (this: IDBObjectStore, record) {
    // A full disk ends the transaction itself.
    if (!left--) this.transaction.abort();
    return put.call(this, record);
  });
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { highlights } = startUserContent('object databases', folder);
  await expect(highlights.getCategories()).rejects.toThrow('Error opening DB');
  vi.restoreAllMocks();
  // Without a version, openDB takes the one it finds and upgrades nothing, so the old state can be
  // looked at.
  const old = await openDB('highlights');
  expect([old.version, await old.get('bible', [1, 43, 3, 16])]).toEqual([1, expect.objectContaining({ date: time })]);
  old.close();
  // The same service is asked again, so a failed opening must not be held on to.
  expect(await highlights.getListing(all, '2015-07-01', '2015-07-01')).toHaveLength(5);
});

it.each([1, 2])('opens read marks of version %i', async (version) => {
  const indexes = version === 1 ? [] : ['deleted'];
  await made('statistics', version, marks(2, indexes, { ...(version === 1 ? {} : { deleted: 0 }), date: time }));
  const { readMarks } = startUserContent('object databases', folder);
  expect(await readMarks.getCategoryHomeRead('bible', 1)).toEqual(new Set(['43-1']));
  expect(await readMarks.platformCheck(undefined, indexNames('bible'))).toEqual([
    'deleted',
    'moduleId',
    'moduleId, bookNumber',
  ]);
});

const lists = ['category, timestamp', 'category, moduleId', 'category, moduleId, contentParams'];
/**
 * contentParams is a bare list in the order of the keys; the services give it back with names,
 * [19, 1] being book and chapter.
 */
const psalm = { category: 'bible', timestamp: time, moduleId: 1, contentParams: [19, 1] };
const song = { category: 'songs', timestamp: time, moduleId: 7, contentParams: [8, 'en', 'en-3'] };

it('opens a history of version 1', async () => {
  await made('history', 1, {
    history: { keyPath: 'id', indexes: ['timestamp', ...lists], records: [{ id: '1-1', ...song, deleted: 0 }] },
  });
  const { history } = startUserContent('object databases', folder);
  expect(await history.getListing(all, '2015-07-01', '2015-07-01')).toMatchObject([
    { id: '1-1', contentParams: { songNumber: 8, songLanguageCode: 'en', verseNumber: 'en-3' } },
  ]);
});

const typed = ['type', 'type, category, timestamp', 'type, category, moduleId, contentParams', 'category, moduleId'];

// Type 0 marks an entry of the reading list and type 1 a visit. The ids are numbers until version
// 3, where they are text.
it.each<[version: number, indexes: string[], ids: [unknown, unknown], rest: object]>([
  [1, typed, [1, 2], {}],
  [2, [...typed, 'timestamp'], [1, 2], {}],
  [3, [...typed, 'timestamp'], ['1-1', '2-2'], { deleted: 0 }],
])('moves the visits of a reading list of version %i into the history', async (version, indexes, ids, rest) => {
  const records = [
    { id: ids[0], type: 0, ...psalm, ...rest },
    { id: ids[1], type: 1, ...song, ...rest },
  ];
  await made('read', version, { read: { keyPath: 'id', indexes, records } });
  // A browser that refuses the history once: the visit waits, and is in no list.
  const open = indexedDB.open.bind(indexedDB);
  vi.spyOn(indexedDB, 'open').mockImplementation((name, version) => {
    if (name === 'history') throw new Error('refused');
    return open(name, version);
  });
  const failed = vi.spyOn(console, 'error').mockImplementation(() => {});
  const refused = startUserContent('object databases', folder);
  // Given an object step, platformCheck waits for the attempt to move the visits, so the error is
  // logged before the next line looks for it.
  await refused.readingList.platformCheck(undefined, async () => {});
  expect(failed).toHaveBeenCalled();
  vi.restoreAllMocks();

  const { readingList, history } = startUserContent('object databases', folder);
  // Asked before platformCheck, so that a visit still waiting would show up here if the list
  // didn't leave it out.
  expect(await readingList.getListing(all, 1, 0)).toMatchObject([{ category: 'bible', moduleId: 1, timestamp: time }]);
  await readingList.platformCheck(undefined, async () => {});
  // closeTo with -1 allows just under 5 seconds, so the latest entry carries about the present
  // time and not that of 2015. Its verse is left out too.
  expect(await history.getLatestHistory()).toEqual([
    {
      category: 'songs',
      moduleId: 7,
      contentParams: { songNumber: 8, songLanguageCode: 'en' },
      timestamp: expect.closeTo(Date.now() / 1000, -1),
    },
  ]);
  expect(await readingList.platformCheck(undefined, (db) => db.count('read'))).toBe(1);
});
