/*
 * Runs the same tests against both kinds of store, user.db and the object databases, and sees
 * backups as a user would: material goes in through the services, comes out as JSON text and is
 * restored into the same or another store. Two helpers carry most of it: one fills a store with
 * records and traces of deletions, the other brings backups into a form in which two stores can be
 * compared although they number and order things differently. Each test begins with an empty
 * store.
 */
import { mkdtempSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { temporaryFolder } from '../../../tests/stand-ins/temporary-folder';
import { nothingStored, userContentForms, type UserContentForm } from '../../../tests/stand-ins/user-content';
import { startUserData } from '../../../tests/stand-ins/user-data';
import { emptyBackup, type UserDataBackup } from './user-data-backup';

const parent = temporaryFolder();
let folder: string;
beforeEach(() => {
  folder = nothingStored(parent);
  // A backup logs an error from remembering its notes and goes on, so such messages are kept out
  // of the test output.
  vi.spyOn(console, 'error').mockImplementation(() => {});
});

type Started = ReturnType<typeof startUserData>;

/**
 * The verse is a number for the Bible and poems but a string for sermons and songs, even one like
 * "en-3", and has to come back as the same type.
 */
const john = { bookNumber: 43, chapterNumber: 3, verseNumber: 16 };
const sermon = { sermonDatetime: '65-1127B', sermonTranslationId: 2, verseNumber: '12' };
const song = { songNumber: 8, songLanguageCode: 'de', verseNumber: 'en-3' };
const poem = { poemNumber: 4, poemLanguageCode: 'de', verseNumber: 1 };

/** Something of each kind, and something removed of each kind that keeps a trace. */
async function useAll(started: Started): Promise<void> {
  const { annotations, bookmarks, highlights, readMarks, readingList, history, notes, lastRead } = started;
  await annotations.addAnnotation('bible', 1, john, '<b>So</b> "loved"');
  await annotations.addAnnotation('songs', 7, song, 'sung');
  await annotations.removeAnnotation('songs', 7, song);
  await bookmarks.addBookmark('kor', 2, sermon);
  await highlights.addHighlight('poems', 3, poem, '<hl-2>line</hl-2>', [2]);
  await highlights.addHighlight('message', 2, sermon, '<hl-0>word</hl-0>', [0]);
  await highlights.removeHighlight('message', 2, sermon);
  await readMarks.markAsRead('message', 2, sermon);
  await readingList.addToRead('poems', 3, poem);
  await readingList.addToRead('bible', 1, john);
  await readingList.removeFromRead('bible', 1, john);
  await history.addToHistory('songs', 7, song);
  await lastRead.bible.save(1, john, 12);
  await lastRead.songs.save(7, song, 0.5);
  const psalms = await notes.addCategory({ title: 'Psalms' });
  // No note belongs to this one, so it arrives elsewhere only if categories are carried for their
  // own sake.
  await notes.addCategory({ title: 'Empty' });
  await notes.addNote({ category: psalms.id, title: 'First', text: 'Größe', html: '<p>Größe</p>', scroll: 0.5 });
  await notes.addNote({ category: 0, title: 'Second', text: '', html: '', scroll: 0 });
  // Added and deleted at once, it leaves two live notes, the number that the merge with an empty
  // backup expects later.
  await notes.deleteNote(await notes.addNote({ category: 0, title: 'Gone', text: 'x', html: 'x', scroll: 0 }));
}

const json = async ({ userData }: Started) => JSON.parse(await (await userData.jsonBackup()).text()) as UserDataBackup;

/** Without what only the web edition stores, in one order, and with the titles of categories for their numbers. */
function comparable({ notes, ...backup }: UserDataBackup): unknown {
  const titles = new Map(notes.categories.map(({ id, title }) => [id, title]));
  // Category 0 has no title, so it becomes undefined and JSON.stringify leaves it out, the same
  // for both stores.
  const named = notes.notes.map((note) => ({ ...note, category: titles.get(note.category) }));
  // The sorted keys given to JSON.stringify fix the order of fields, and the outer sort that of
  // records, so equal material gives equal lists.
  const sorted = (list: any[]) =>
    list.map(({ date: _date, ...record }) => JSON.stringify(record, Object.keys(record).sort())).sort();
  // Goes down through objects until it meets a list: annotations, then bible, then its sorted
  // records.
  const lists = (value: object): unknown =>
    Array.isArray(value) ? sorted(value) : Object.fromEntries(Object.entries(value).map(([k, v]) => [k, lists(v)]));
  return lists({ ...backup, notes: named, categories: notes.categories.map(({ id: _id, ...category }) => category) });
}

describe.each(userContentForms)('the material in %s', (form) => {
  // A function, because folder gets its value in beforeEach, after the body of this describe has
  // run.
  const start = () => startUserData(form, folder);
  const other: UserContentForm = form === 'user.db' ? 'object databases' : 'user.db';

  it('is an empty backup at first, in the form that all versions read', async () => {
    const file = await start().userData.jsonBackup();
    // Compared as text and not parsed, so that a changed order of names fails as well as a missing
    // one.
    expect(await file.text()).toBe(
      '{"annotations":{"bible":[],"message":[],"kor":[],"songs":[],"poems":[]},"bookmarks":{"bible":[],"message":[],"kor":[],"songs":[],"poems":[]},"highlights":{"bible":[],"message":[],"kor":[],"songs":[],"poems":[]},"statistics":{"bible":[],"message":[],"kor":[],"songs":[],"poems":[]},"lastread":{"bible":[],"message":[],"kor":[],"songs":[],"poems":[]},"read":[],"history":[],"notes":{"categories":[],"notes":[]}}',
    );
  });

  it.each(['merge', 'overwrite'] as const)('arrives whole in the other kind of store: %s', async (mode) => {
    const source = start();
    await useAll(source);
    const backup = await json(source);
    const target = startUserData(other, nothingStored(parent));
    // The restore gets a clone, so that whatever it does to its argument can't influence the
    // comparison with backup.
    await target.userData.restoreJson(structuredClone(backup), mode);
    expect(comparable(await json(target))).toEqual(comparable(backup));
    expect((await target.annotations.getBibleAnnotations(1, 43, 3)).get(16)?.text).toBe('<b>So</b> "loved"');
    // The note says "Größe" and the search "größe": restored notes must be found by full text,
    // with case ignored beyond ASCII too.
    expect((await target.notes.searchFulltext(new Set(['P']), 'größe')).results).toHaveLength(1);
    expect(await target.lastRead.songs.get(7, song)).toEqual({ verse: 'en-3', offset: 0.5 });
    expect(await target.history.getLatestHistory()).toMatchObject([{ moduleId: 7, contentParams: song }]);
  });

  it('may hold notes as long as books', async () => {
    const started = start();
    // 18 characters 60,000 times are 1,080,000, more than the million that jsonPieces aims at.
    // Each note thus makes a piece of its own, and the backup has to join eight of them correctly.
    const text = 'In the beginning. '.repeat(60_000);
    const title = (n: number) => `Book ${n}`;
    for (let n = 0; n < 8; n++) {
      await started.notes.addNote({ category: 0, title: title(n), text, html: `<p>${text}</p>`, scroll: 0 });
    }
    const backup = await json(started);
    expect(backup.notes.notes.map((note) => [note.title, note.html.length]).sort()).toEqual(
      Array.from({ length: 8 }, (_, n) => [title(n), text.length + 7]),
    );
    await started.userData.restoreJson(structuredClone(backup), 'overwrite');
    expect(comparable(await json(started))).toEqual(comparable(backup));
  });

  it('stays as it is when its own backup comes back', async () => {
    const started = start();
    await useAll(started);
    const before = await json(started);
    for (const mode of ['merge', 'overwrite'] as const) {
      // Each pass restores a fresh backup of the present state but compares with the first, so
      // duplicates or shifted times from the merge would still show after it.
      await started.userData.restoreJson(await json(started), mode);
      expect(comparable(await json(started))).toEqual(comparable(before));
    }
  });

  it('keeps changes and deletions that are newer than a backup made while the clock was ahead', async () => {
    // Only Date is faked, since a backup waits for real timeouts. The first records are written at
    // 12:10.
    vi.useFakeTimers({ toFake: ['Date'], now: new Date('2024-01-01T12:10:00Z') });
    onTestFinished(() => void vi.useRealTimers());
    const device = start();
    const { annotations, highlights, bookmarks, readMarks, readingList, notes, userData } = device;
    await annotations.addAnnotation('bible', 1, john, 'first');
    await highlights.addHighlight('bible', 1, john, '<hl-0>word</hl-0>', [0]);
    await bookmarks.addBookmark('bible', 1, john);
    await readMarks.markAsRead('bible', 1, john);
    await readingList.addToRead('bible', 1, john);
    const note = await notes.addNote({ category: 0, title: 'Gone', text: '', html: '', scroll: 0 });
    const backup = await json(device);
    // This one is a user.db in both runs, so with object databases under test the merges pass
    // between the two kinds of store.
    const another = startUserData('user.db', mkdtempSync(join(parent, 'another-')));
    await another.userData.restoreJson(structuredClone(backup), 'merge');

    // The clock goes back nine minutes. What follows happens later but at an earlier clock time,
    // and would lose to the records of 12:10 if merges went by the bare clock.
    vi.setSystemTime(new Date('2024-01-01T12:01:00Z'));
    await annotations.addAnnotation('bible', 1, john, 'second');
    await highlights.removeBibleHighlights(1, 43, 3);
    await bookmarks.deleteBookmark('bible', 1, john);
    await readMarks.markAsUnread('bible', 1, john);
    await readingList.removeFromRead('bible', 1, john);
    await notes.deleteNote(note);
    const changed = await json(device);
    await another.userData.restoreJson(changed, 'merge');
    // The old backup returns to the device that has moved on, while the other device, still in the
    // old state, has received the changes. Both directions must end alike.
    await userData.restoreJson(backup, 'merge');
    for (const { annotations, highlights, bookmarks, readMarks, notes } of [device, another]) {
      expect((await annotations.getBibleAnnotations(1, 43, 3)).get(16)?.text).toBe('second');
      expect((await highlights.getBibleHighlights(1, 43, 3)).size).toBe(0);
      expect((await bookmarks.getBibleBookmarks(1, 43, 3)).size).toBe(0);
      expect(await readMarks.getBibleReadEntry(1, 43, 3)).toBe(false);
      expect(await notes.getNoteIds()).toEqual([]);
    }
    expect(await another.readingList.checkIfInRead('bible', 1, john)).toBe(false);
  });

  it('loses what the backup lacks when it is overwritten, and keeps it in a merge', async () => {
    const started = start();
    await useAll(started);
    await started.userData.restoreJson(emptyBackup(), 'merge');
    expect(await started.notes.getNoteIds()).toHaveLength(2);
    await started.userData.restoreJson(emptyBackup(), 'overwrite');
    // Nothing may be left, not even traces of deletions or of remembered note versions, which
    // jsonBackup would add to the notes.
    expect(await json(started)).toEqual(emptyBackup());
  });
});
