/*
 * Runs backups, restores and migrations against real SQLite files in a temporary folder and
 * against the browser's databases, through the same services that the app uses. Most tests store
 * something first, read everything as `before`, let a restore succeed or fail, and compare what is
 * read afterwards. Failures are brought about by replacing single methods of IndexedDB, by
 * limiting the pages of the SQLite file or by damaging files. The folder is renewed before each
 * test, so helpers that use it may only be called inside one.
 */
import Sqlite from 'better-sqlite3';
import { openDB } from 'idb';
import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { olderDatabases, perKindDatabases, time } from '../../../tests/stand-ins/older-tables';
import { temporaryFolder } from '../../../tests/stand-ins/temporary-folder';
import { nothingStored, userContentForms } from '../../../tests/stand-ins/user-content';
import { startUserData } from '../../../tests/stand-ins/user-data';
import { failureText } from '../../pages/settings/home/account/failure-text';
import { categoryKeys } from '../../services/content-address';
import { allOrNothing } from '../../services/storage/set-aside';
import { perCategory } from '../../services/content-address';
import type { UserContentListing } from '../listing';
import { allNotes } from '../notes/note';
import { OlderDatabases } from './older-databases';
import { emptyBackup, type UserDataBackup } from './user-data-backup';

const parent = temporaryFolder();
let folder: string;
beforeEach(() => {
  folder = nothingStored(parent);
  // The failures brought about here may be logged; that would only clutter the output.
  vi.spyOn(console, 'error').mockImplementation(() => {});
});

const all = new Set(categoryKeys);
const john = { bookNumber: 43, chapterNumber: 3, verseNumber: 16 };

/**
 * Builds a SQLite file from bare statements and returns its path. It is closed before anyone else
 * opens it.
 */
function made(name: string, statements: string[]): string {
  const file = join(folder, name);
  const db = new Sqlite(file);
  // The library turns foreign keys on by default; without them the statements may come in any
  // order and may leave rows without a parent.
  db.pragma('foreign_keys = OFF');
  db.exec(statements.join(';'));
  db.close();
  return file;
}
/** As the lists read them: the dates first. */
async function listed(service: UserContentListing) {
  await service.getDates(all, 1);
  return service.getListing(all, '2015-07-01', '2015-07-01');
}
const fileOf = (path: string) => new Blob([readFileSync(path)]);

// Each older layout is restored in both modes. Where the expected numbers differ, it is because of
// the mode (`kept`) or of what that version could store (`divided`, `hasPositions`).
describe.each(Object.entries(olderDatabases))('a backup of %s', (version, statements) => {
  it.each(['merge', 'overwrite'] as const)('comes in whole: %s', async (mode) => {
    const backup = fileOf(made('older.db', statements));
    const { userData, annotations, highlights, readMarks, readingList, history, notes, bookmarks, lastRead } =
      startUserData('user.db', folder);
    // Material of one's own, present before the restore: merging has to keep it, overwriting has
    // to remove it.
    await annotations.addAnnotation('bible', 9, john, 'my own');
    await notes.addNote({ category: 0, title: 'U', text: '', html: '', scroll: 0 });
    await userData.restoreDatabase(backup, mode);

    const kept = mode === 'merge' ? 1 : 0;
    expect(await annotations.getBibleAnnotations(9, 43, 3)).toHaveLength(kept);
    expect((await annotations.getPoemsAnnotations(1, 4, 'de')).get(1)).toEqual({ text: "it's", timestamp: time });
    expect((await highlights.getSongsHighlights(1, 8)).get('en-3')?.indexes).toEqual([0, 2]);
    expect(await listed(bookmarks)).toHaveLength(5);
    expect(await readMarks.getKorReadEntry(1, '65-1127B', 2)).toBe(true);
    // All layouts but the last one divide their entries between the two lists, 3 to be read and 2
    // in the history. The last one has 5 in each.
    const divided = version !== 'the last version before this one';
    expect(await readingList.getListing(all, 1, 0)).toHaveLength(divided ? 3 : 5);
    expect(await listed(history)).toHaveLength(divided ? 2 : 5);
    const titles = (await notes.getCategoryNotes(allNotes)).map(({ title }) => title).sort();
    // The backup brings four notes, one of them titled U. After merging, one's own U is there as
    // well, and one of the two is called "U 1".
    expect(titles).toEqual(kept ? ['T', 'T 1', 'T 1 1', 'U', 'U 1'] : ['T', 'T 1', 'T 1 1', 'U']);
    expect((await notes.searchFulltext(new Set(['P']), 'größe')).results).toHaveLength(1);
    const hasPositions = version !== 'the oldest version';
    // The oldest version knew no reading positions, so the answer is 0 instead of a place.
    expect(await lastRead.bible.get(1, { bookNumber: 43 })).toEqual(
      hasPositions ? { chapter: 3, verse: 16, offset: 7 } : 0,
    );
    // No file whose name begins with "restore" may be left beside the database.
    expect(readdirSync(folder).filter((name) => name.startsWith('restore'))).toEqual([]);

    // Merging the same backup once more must change nothing, whether it first came in by merging
    // or by overwriting. Records that were not recognised would show up twice here.
    const restored = await userData.read();
    await userData.restoreDatabase(backup, 'merge');
    expect(await userData.read()).toEqual(restored);
  });
});

/**
 * Takes an empty backup with one category and lets the caller spoil it, by removing as well as by
 * adding. The loose types allow shapes that a real backup can't have.
 */
const without = (change: (backup: any) => void) => {
  const backup: any = emptyBackup();
  backup.notes.categories.push({ id: 4, title: 'Psalms', deleted: 0 });
  change(backup);
  return backup as unknown;
};
/**
 * A valid entry and a valid bookmark that tests vary by single fields. Their time is one second
 * after 1970, older than whatever a test stores itself.
 */
const entry = { id: '1-1', category: 'bible', moduleId: 1, contentParams: [1, 1], timestamp: 1, deleted: 0 };
const bookmark = { moduleId: 1, bookNumber: 1, chapterNumber: 1, verseNumber: 1, timestamp: 1, deleted: 0 };

// Each refusal is tried in both forms of storage and in both modes. A kind or category that is
// missing makes it the wrong file, whereas an unknown additional kind points to a newer version.
describe.each(userContentForms)('the material in %s stays as it was', (form) => {
  it.each<[string, unknown, string]>([
    ['a file of something else', { name: 'solvane' }, 'wrong file'],
    ['a list', [], 'wrong file'],
    ['a missing kind', without((backup) => delete backup.lastread), 'wrong file'],
    ['a missing category', without((backup) => delete backup.bookmarks.kor), 'wrong file'],
    ['a kind that only later versions know', without((backup) => (backup.prayers = [])), 'newer version'],
  ])('after %s', async (_what, file, refusal) => {
    const { userData, bookmarks } = startUserData(form, folder);
    await bookmarks.addBookmark('bible', 1, john);
    const before = await userData.read();
    for (const mode of ['merge', 'overwrite'] as const) {
      // Each attempt gets its own copy, so the second mode can't be affected by what the first did
      // to the object.
      await expect(userData.restoreJson(structuredClone(file), mode)).rejects.toThrow(refusal);
      expect(await userData.read()).toEqual(before);
    }
  });
});

it("puts back all of the browser's databases when the last one takes no more", async () => {
  const { userData, bookmarks, notes } = startUserData('object databases', folder);
  await bookmarks.addBookmark('bible', 1, john);
  await notes.addNote({ category: 0, title: 'Mine', text: '', html: '', scroll: 0 });
  const before = await userData.read();
  const backup = emptyBackup();
  // 2e9 seconds lies in the year 2033. A bookmark with a time ahead of the clock has to vanish too
  // when the databases are put back.
  backup.bookmarks.bible.push({ ...bookmark, timestamp: 2e9 });
  // Copies a stored note so that all fields are there; only the new id and the title that the
  // replaced `put` looks for are different.
  backup.notes.notes.push({ ...before.notes.notes[0], id: '1-1', title: 'Too much' });

  const put = IDBObjectStore.prototype.put;
  vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(function (this: IDBObjectStore, ...args) {
    // Only this one note is refused. The other records, the bookmark among them, are really
    // written and have to be undone.
    if (args[0].title === 'Too much') throw new DOMException('The disk is full', 'QuotaExceededError');
    return put.apply(this, args);
  });
  for (const mode of ['merge', 'overwrite'] as const) {
    // The rejection is turned into a value, so that its text can be examined. A restore that
    // succeeded would not yield the expected key.
    const failure: unknown = await userData.restoreJson(structuredClone(backup), mode).catch((e: unknown) => e);
    expect(failureText(failure).key).toBe('DISK_FULL');
    expect(await userData.read()).toEqual(before);
  }
  vi.restoreAllMocks();
  // With room again, the very same backup comes in, which shows that the note was refused only for
  // lack of space: one's own and the new one make 2.
  await userData.restoreJson(backup, 'merge');
  expect(await notes.getNoteIds()).toHaveLength(2);
  // Once all is over, the database with the material set aside must be gone.
  expect((await indexedDB.databases()).map(({ name }) => name)).not.toContain('setaside');
});

it("leaves what another page has just stored when it puts the browser's databases back", async () => {
  const { userData, bookmarks } = startUserData('object databases', folder);
  await bookmarks.addBookmark('bible', 1, john);
  await userData.ready();
  // Writes to the database directly, past the services, and then fails. Module 2 has the present
  // time and counts as stored by another page; module 3 has an old time, as restored records do,
  // and has to go.
  const restoring = allOrNothing(async () => {
    const db = await openDB('bookmarks');
    await db.put('bible', { ...bookmark, moduleId: 2, timestamp: Date.now() / 1000 });
    await db.put('bible', { ...bookmark, moduleId: 3 });
    // From a device whose clock is ahead, and a page that was closed for a while.
    await db.put('bible', { ...bookmark, moduleId: 4, timestamp: Date.now() / 1000 + 300 });
    db.close();
    // Ten minutes pass before the failure, so the time of module 4, 300 seconds ahead when
    // written, is now in the past. It must be removed all the same.
    vi.setSystemTime(Date.now() + 600_000);
    throw new Error('No room');
  });
  await expect(restoring).rejects.toThrow('No room');
  vi.useRealTimers();
  // Module 1 was there before and module 2 was just stored; 3 and 4 are gone.
  expect((await userData.read()).bookmarks.bible.map(({ moduleId }) => moduleId)).toEqual([1, 2]);
});

it('keeps the old material aside until there is room for it again, however often a restore is tried', async () => {
  const { userData, bookmarks, notes } = startUserData('object databases', folder);
  await bookmarks.addBookmark('bible', 1, john);
  await notes.addNote({ category: 0, title: 'Mine', text: '', html: '', scroll: 0 });
  const before = await userData.read();
  const backup = emptyBackup();
  backup.bookmarks.bible.push({ ...bookmark, moduleId: 2 });

  // Delays are skipped, so that code which waits before it tries again doesn't hold up the test.
  vi.spyOn(globalThis, 'setTimeout').mockImplementation((step: () => void) => setImmediate(step) as never);
  const put = IDBObjectStore.prototype.put;
  vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(function (this: IDBObjectStore, ...args) {
    // The store `complete` still takes records while all others refuse, so the old material can't
    // be written back either.
    if (this.name === 'complete') return put.apply(this, args);
    throw new DOMException('The disk is full', 'QuotaExceededError');
  });
  // The second attempt starts from what the first left behind. It must not take that half-finished
  // state for the old material.
  for (let n = 0; n < 2; n++) {
    const failure: unknown = await userData.restoreJson(structuredClone(backup), 'overwrite').catch((e: unknown) => e);
    expect(failureText(failure).key).toBe('DISK_FULL');
  }
  vi.restoreAllMocks();
  // Services started anew, with room again, have to find everything as it was before the first
  // attempt.
  expect(await startUserData('object databases', folder).userData.read()).toEqual(before);
});

it('keeps what is written after a restore whose end the browser could not store', async () => {
  const { userData, bookmarks } = startUserData('object databases', folder);
  await bookmarks.addBookmark('bible', 1, john);
  const before = await userData.read();
  const clear = IDBObjectStore.prototype.clear;
  // Fails exactly once: the replacement removes itself before it throws, so later calls reach the
  // real `clear`.
  const failing = vi.spyOn(IDBObjectStore.prototype, 'clear').mockImplementation(function (this: IDBObjectStore) {
    if (this.name !== 'complete') return clear.call(this);
    failing.mockRestore();
    throw new DOMException('The disk is full', 'QuotaExceededError');
  });
  // Although the records themselves could be written, the restore counts as failed and the old
  // material is back.
  await expect(userData.restoreJson(emptyBackup(), 'overwrite')).rejects.toThrow();
  expect(await userData.read()).toEqual(before);
  // If the set-aside material were still there, a later start could put it over what has been
  // written since.
  expect((await indexedDB.databases()).map(({ name }) => name)).not.toContain('setaside');
});

it('refuses other files than whole databases of a known version, and changes nothing', async () => {
  const { userData, bookmarks } = startUserData('user.db', folder);
  await bookmarks.addBookmark('bible', 1, john);
  const before = await userData.read();
  const whole = readFileSync(made('whole.db', olderDatabases['a version with times']));
  // In turn: text, nothing at all, a database with other tables, one cut in half, one whose
  // beginning is intact but whose rest is overwritten, and one with an additional column. Only the
  // last is called newer; the others are the wrong file.
  const cases: [file: Blob, refusal: string][] = [
    [new Blob(['<html>']), 'wrong file'],
    [new Blob([]), 'wrong file'],
    [fileOf(made('other.db', ['CREATE TABLE modules (id)'])), 'wrong file'],
    [new Blob([whole.subarray(0, whole.length / 2)]), 'wrong file'],
    [new Blob([whole.subarray(0, 8192), Buffer.alloc(whole.length - 8192, 7)]), 'wrong file'],
    [
      fileOf(
        made('newer.db', [...olderDatabases['a version with times'], 'ALTER TABLE bookmarks_kor ADD COLUMN colour']),
      ),
      'newer version',
    ],
  ];
  for (const [file, refusal] of cases) {
    for (const mode of ['merge', 'overwrite'] as const) {
      await expect(userData.restoreDatabase(file, mode)).rejects.toThrow(refusal);
      expect(await userData.read()).toEqual(before);
    }
  }
});

it('changes nothing when the disk is full, whatever the material is about', async () => {
  const { userData, bookmarks, userContent } = startUserData('user.db', folder);
  await bookmarks.addBookmark('bible', 1, john);
  const before = await userData.read();
  const db = await userContent.getDatabase();
  const [{ page_count: pages }] = await db.all('PRAGMA page_count');
  // Lets the file grow by five pages at most, which stands for a full disk without filling one.
  await db.query(`PRAGMA max_page_count = ${pages + 5}`);
  const backup = emptyBackup();
  // 54 characters 2000 times make 108,000, and the note holds them twice, far more than five pages
  // of SQLite's usual 4096 bytes. The words are those of a damaged database; even so the failure
  // has to be reported as a full disk.
  const text = 'Corrupt, malformed: the disk image is not a database. '.repeat(2000);
  const times = { deleted: 0, timestamp: 1 };
  backup.notes.notes.push({ id: '1-1', category: 0, title: '', text, html: text, scroll: 0, ...times });
  for (const mode of ['merge', 'overwrite'] as const) {
    const failure: unknown = await userData.restoreJson(structuredClone(backup), mode).catch((e: unknown) => e);
    expect(failureText(failure).key).toBe('DISK_FULL');
    expect(await userData.read()).toEqual(before);
  }
  // No copy or temporary file may be left in the folder.
  expect(readdirSync(folder)).toEqual(['user.db']);
});

it('puts a backup in the place of a damaged user.db, and keeps the damaged one', async () => {
  const backup = fileOf(made('older.db', olderDatabases['a version with times']));
  writeFileSync(join(folder, 'user.db'), 'not a database any more');
  const { userData, notes, bookmarks, files } = startUserData('user.db', folder);
  // There is nothing readable to merge with, so merging fails and leaves the damaged file where it
  // is. Only overwriting can do without the old material.
  await expect(userData.restoreDatabase(backup, 'merge')).rejects.toThrow();
  // Taken before the method is replaced; otherwise the replacement would call itself.
  const move = files.move.bind(files);
  let meanwhile: Promise<unknown> | undefined;
  vi.spyOn(files, 'move').mockImplementation(async (from, to) => {
    // Asks for bookmarks in the middle of the move and holds it up for 10 ms, so that the request
    // arrives while the file is changing its place.
    meanwhile = bookmarks.getCategories();
    await new Promise((resolve) => setTimeout(resolve, 10));
    await move(from, to);
  });
  await userData.restoreDatabase(backup, 'overwrite');
  expect(await notes.getNoteIds()).toHaveLength(4);
  expect(readFileSync(join(folder, 'damaged-user.db'), 'utf8')).toBe('not a database any more');
  // The request made during the move has to be answered; a rejection would make the test fail
  // here.
  await meanwhile;
});

describe.each(userContentForms)('odd rows cost none of the others when they come into %s', (form) => {
  it('from a backup of the web edition', async () => {
    const { userData, bookmarks, notes } = startUserData(form, folder);
    // Each list gets rows that can be mended and rows that can't. A missing verse, an unknown
    // category or an entry without an id costs the row; a number given as text, a missing time or
    // unreadable indexes are put right.
    const backup = without((b) => {
      b.bookmarks.bible.push({ ...bookmark, verseNumber: null }, { ...bookmark, bookNumber: '43', timestamp: null });
      b.highlights.bible.push({ ...bookmark, indexes: 'x', timestamp: '2015-07-01 10:00:00' });
      b.read.push(entry, { ...entry, id: '1-2', category: 'bible (id) SELECT 1; DROP TABLE notes; --' }, { id: null });
      b.notes.categories.push({ id: 5, title: 'Psalms' }, { id: 6 }, { title: 'No number' });
      b.notes.notes.push(
        { id: '1', category: 5, title: 'Twin' },
        { id: '2', category: 9, html: 'Lost', timestamp: 'x' },
      );
      // A note without an id is still worth keeping and has to arrive.
      b.notes.notes.push({ title: 'No id', text: 'Mine', timestamp: 1 });
    });
    // The merge after the overwrite brings the same rows again. There must still be 3 notes, so
    // even the one without an id may not be doubled.
    for (const mode of ['overwrite', 'merge'] as const) await userData.restoreJson(structuredClone(backup), mode);
    const restored = await userData.read();
    expect(restored.bookmarks.bible).toMatchObject([{ bookNumber: 43, timestamp: 0 }]);
    // The time was given as text and is read as UTC: 10:00 on 1 July 2015 is 1,435,744,800
    // seconds.
    expect(restored.highlights.bible).toMatchObject([{ indexes: [], timestamp: 1_435_744_800 }]);
    expect(restored.read).toMatchObject([{ id: '1-1' }]);
    const titles = new Map(restored.notes.categories.map(({ id, title }) => [id, title]));
    // Categories 4 and 5 are both called Psalms and become one; 6 has no title and gets an empty
    // one; the one without a number is dropped.
    expect([...titles.values()]).toEqual(['Psalms', '']);
    // "Lost" has no title and is recognised by its `html`. Its category 9 doesn't exist, so no
    // title is found for it, while "Twin" follows its category 5 to the Psalms that remained.
    const places = restored.notes.notes.map(({ title, html, category }) => [title || html, titles.get(category)]);
    expect(places.sort()).toEqual([
      ['Lost', undefined],
      ['No id', undefined],
      ['Twin', 'Psalms'],
    ]);
    expect(await notes.getNoteIds()).toHaveLength(3);
    // The database still has to accept new material after the odd rows.
    await bookmarks.addBookmark('bible', 1, john);
  });

  it('from a user.db', async () => {
    const { userData, bookmarks, userContent } = startUserData('user.db', folder);
    await bookmarks.addBookmark('bible', 1, john);
    const db = await userContent.getDatabase();
    await userData.ready();
    // Rows that the tables accept but the services would not write: indexes that are no list, a
    // bookmark without a verse, a history entry without a place, categories without titles and a
    // note without an id.
    await db.batch([
      "INSERT INTO highlights_bible (module, book, chapter, verse, indexes) VALUES (1, 43, 3, 16, 'x'), (1, 43, 3, 17, '5')",
      "INSERT INTO bookmarks_bible (module, book, chapter, timestamp) VALUES (1, 43, 3, '2015-07-01')",
      "INSERT INTO history (id) VALUES ('1-1')",
      "INSERT INTO history_bible (id, module) VALUES ('1-1', 1)",
      'INSERT INTO categories (id) VALUES (1), (2)',
      "INSERT INTO notes (id, title, category) VALUES ('1-1', 'Old', 2), (NULL, 'No id', NULL)",
    ]);
    const [json, copy] = [await userData.jsonBackup(), await userData.databaseBackup()];
    // The source is a `user.db` in either case; only the target changes its form, and it has a
    // folder of its own.
    const other = startUserData(form, nothingStored(parent));
    const restores = [async () => other.userData.restoreJson(JSON.parse(await json.text()), 'overwrite')];
    // The copy of the database is only tried where the target is a `user.db` too; JSON goes into
    // both forms.
    if (form === 'user.db') restores.push(() => other.userData.restoreDatabase(copy, 'overwrite'));
    for (const restore of restores) {
      await restore();
      const { bookmarks: marks, highlights, history, notes } = await other.userData.read();
      const found = [marks.bible, highlights.bible, history, notes.categories, notes.notes];
      // One's own bookmark remains without the incomplete one, both highlights arrive, the history
      // entry is dropped, the two untitled categories become one and both notes are kept.
      expect(found.map((list) => list.length)).toEqual([1, 2, 0, 1, 2]);
    }
    // The source still holds the odd rows itself, and merging its own backup into it must not fail
    // on them.
    await userData.restoreJson(JSON.parse(await json.text()), 'merge');
  });
});

it('copies user.db while it is in use', async () => {
  const { userData, notes } = startUserData('user.db', folder);
  const add = (title: string) => notes.addNote({ category: 0, title, text: '', html: '', scroll: 0 });
  await add('First');
  // Whether the second and third notes get into the copy depends on the timing, so only the first
  // is looked for below.
  const [backup] = await Promise.all([userData.databaseBackup(), add('Second'), add('Third')]);
  const copy = new Sqlite(Buffer.from(await backup.arrayBuffer()));
  // The copy may be handed on, but without the table `notes_versions`.
  expect(copy.prepare("SELECT * FROM sqlite_master WHERE name = 'notes_versions'").all()).toEqual([]);
  const other = startUserData('user.db', nothingStored(parent));
  await other.userData.restoreDatabase(backup, 'overwrite');
  expect(await other.notes.getCategoryNotes(allNotes)).toContainEqual(expect.objectContaining({ title: 'First' }));
  expect(readdirSync(folder)).toEqual(['user.db']);
});

describe('the files of versions before user.db', () => {
  // Called once a test has laid out its files. The older databases share the folder and the user
  // data with the services, so what is migrated can be read through them.
  const start = () => {
    const started = startUserData('user.db', folder);
    return { ...started, older: new OlderDatabases(started.databases, started.files, started.userData) };
  };
  const file = (name: string) => join(folder, `${name}.db`);

  it('move into user.db and go, without taking the place of what is newer', async () => {
    for (const [name, statements] of Object.entries(perKindDatabases)) made(`${name}.db`, statements);
    const { older, userData, annotations, readMarks, readingList, history, notes, lastRead } = start();
    // Takes a place that the older files also fill. The newer text has to win.
    await annotations.addAnnotation('bible', 1, john, 'newer');
    const songs = await notes.addCategory({ title: 'Psalms' });
    await notes.addNote({ category: songs.id, title: 'T', text: '', html: '', scroll: 0 });
    // Deletes the category again before older notes arrive. This must not keep away the category
    // of the same title that the files bring, nor their four notes.
    await notes.deleteCategory(songs);

    expect(await older.exist()).toBe(true);
    expect(await older.migrate()).toEqual([]);
    expect(await older.exist()).toBe(false);
    expect((await annotations.getBibleAnnotations(1, 43, 3)).get(16)?.text).toBe('newer');
    expect((await annotations.getPoemsAnnotations(1, 4, 'de')).get(1)?.timestamp).toBe(time);
    expect(await readMarks.getKorReadEntry(1, '65-1127B', 2)).toBe(true);
    expect(await lastRead.bible.get(1, { bookNumber: 43 })).toEqual({ chapter: 3, verse: 16, offset: 7 });
    expect(await readingList.getListing(all, 1, 0)).toHaveLength(3);
    expect(await listed(history)).toHaveLength(2);
    expect(await notes.getNoteIds()).toHaveLength(4);
    expect((await notes.getCategories()).map(({ title }) => title)).toEqual(['Psalms']);

    // As if the app had been killed before it removed them.
    const before = await userData.read();
    for (const [name, statements] of Object.entries(perKindDatabases)) made(`${name}.db`, statements);
    // The second run meets its own results. Places and ids are found again, so nothing is added
    // and no time changes, although notes are given the present time when they are read.
    await older.migrate();
    expect(await userData.read()).toEqual(before);
  });

  it('stay when they can’t be read, and hold up none of the others', async () => {
    const { bookmarks: marks, notes: noteTables } = perKindDatabases;
    // Reading breaks off at the missing table. The categories read before it arrive, but the file
    // stays because it was not read to its end.
    made('bookmarks.db', [...marks, 'DROP TABLE kor']);
    writeFileSync(file('highlights'), 'damaged');
    made('notes.db', noteTables);
    const { older, bookmarks, notes } = start();
    // One failure each for the broken bookmarks and the damaged highlights. The notes, which come
    // after them, are moved, and theirs is the only file removed.
    expect(await older.migrate()).toHaveLength(2);
    expect(['bookmarks', 'highlights', 'notes'].map((name) => existsSync(file(name)))).toEqual([true, true, false]);
    expect(await bookmarks.getCategories()).toEqual(new Set(['bible', 'message']));
    expect(await notes.getNoteIds()).toHaveLength(4);
  });
});

it('deletes the material of modules that are gone, but for notes and categories without any module', async () => {
  const { userData, bookmarks, highlights, readingList, history, notes } = startUserData('user.db', folder);
  const song = { songNumber: 8, songLanguageCode: 'en', verseNumber: 'en-3' };
  for (const module of [1, 3]) {
    await bookmarks.addBookmark('bible', module, john);
    await readingList.addToRead('bible', module, john);
    await history.addToHistory('bible', module, john);
    await highlights.addHighlight('songs', module, song, 'x', [0]);
  }
  // Module 3 now has no bookmark left in the Bible but is still named by the reading list and the
  // history, so it must remain among the modules referred to.
  await bookmarks.deleteBookmark('bible', 3, john);
  await notes.addNote({ category: 0, title: 'Stays', text: '', html: '', scroll: 0 });
  expect(await userData.referredModules()).toEqual({ ...perCategory(() => []), bible: [1, 3], songs: [1, 3] });

  // The lists name the modules that still exist. Module 3 is missing for the Bible and loses its
  // material there; songs name no module at all, which leaves their highlights of 1 and 3
  // untouched.
  await userData.deleteUnassociated({ ...perCategory(() => []), bible: [1, 2] });
  const left: UserDataBackup = await userData.read();
  const modules = (records: { moduleId: number }[]) => records.map(({ moduleId }) => moduleId);
  expect([left.bookmarks.bible, left.read, left.history, left.highlights.songs].map(modules)).toEqual([
    [1],
    [1],
    [1],
    [1, 3],
  ]);
  expect(left.notes.notes).toHaveLength(1);
});
