/*
 * Runs StateService on a SQLite file in a temporary folder and on the IndexedDB that
 * fake-indexeddb puts in place. Stacks are written with one service and read with a new one, whose
 * navStacks start empty, so what it finds must come from storage.
 */
import 'fake-indexeddb/auto';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { describe, expect, it, vi } from 'vitest';
import { FolderDatabases } from '../../host/folder-databases';
import { temporaryFolder } from '../../tests/stand-ins/temporary-folder';
import { NoDatabases } from '../platform/web/absent';
import { type NavStackEntry, StateService } from './navigation-state';

const root: NavStackEntry = { page: 'bible-home', params: { moduleId: 1 } };
const text: NavStackEntry = { page: 'bible-read', params: { chapterNumber: 3, title: '“Gott” 😀' } };

describe.each([
  ['state.db', new FolderDatabases(temporaryFolder())],
  ['the browser', new NoDatabases()],
])('screens kept in %s', (_form, databases) => {
  it('are found again by the next run, with a first screen where none was open', async () => {
    const service = new StateService(databases);
    expect((await service.getSavedNavStacks()).notes).toEqual([{ page: 'notes-home', params: {} }]);
    // Two saves for one tab start without waiting for each other, and the later call must win. The
    // empty stack is stored as it is and becomes the tab's root screen only on reading.
    await Promise.all([
      service.saveNavStack('bible', [root]),
      service.saveNavStack('bible', [root, text]),
      service.saveNavStack('songs', []),
    ]);
    const stacks = await new StateService(databases).getSavedNavStacks();
    expect(stacks.bible).toEqual([root, text]);
    expect(stacks.songs).toEqual([{ page: 'songs-home', params: {} }]);
  });

  it('are lost for one tab only when its record is damaged', async () => {
    const service = new StateService(databases);
    await service.saveNavStack('bible', [root, text]);
    // Only the callback for the storage in use runs: the first leaves text that isn't JSON, the
    // second a record whose page is a number. Neither passes usableStack, so poems gets its
    // default.
    await service.platformCheck<unknown>(
      (db) => db.query("REPLACE INTO stacks VALUES ('poems', '[{')"),
      (db) => db.put('stacks', { category: 'poems', stack: [{ page: 7 }] }),
    );
    const stacks = await new StateService(databases).getSavedNavStacks();
    expect([stacks.bible, stacks.poems]).toEqual([[root, text], [{ page: 'poems-home', params: {} }]]);
  });
});

it('knows what an earlier version had searched for', async () => {
  const databases = new FolderDatabases(temporaryFolder());
  const bound = (text: string) => ({ start: '(.?)(', text, end: ')(.?)' });
  const older = (params: object) => ({ page: 'any', params: { searchQuery: ['(.?)(a)(.?)'], ...params } });
  // An array in searchQuery marks the older shape. The first entry takes its words from
  // searchQueryText; the others join the texts of their bounds, without backslashes. One bound
  // gives the flag E, two give none.
  await new StateService(databases).saveNavStack('bible', [
    older({ searchQueryText: 'long suffering', searchFlags: ['P'], output: { results: [{}] }, entriesStart: 51 }),
    older({ searchQueryBounds: [bound('long\\-suffering')], verseNumber: 4 }),
    older({ searchQueryBounds: [bound('faith'), bound('hope')] }),
  ]);
  const { bible } = await new StateService(databases).getSavedNavStacks();
  // toEqual ignores keys that are undefined, so the emptied output needs no mention.
  expect(bible.map(({ params }) => params)).toEqual([
    { searchQuery: 'long suffering', searchFlags: ['P'], entriesStart: 51 },
    { searchQuery: 'long-suffering', searchFlags: ['E'], verseNumber: 4 },
    { searchQuery: 'faith hope', searchFlags: [] },
  ]);
});

it.each<[string, (file: Buffer) => Buffer]>([
  ['lost', (file) => Buffer.alloc(file.length)],
  ['cut off', (file) => file.subarray(0, 4096)],
  ['full of holes', (file) => Buffer.concat([file.subarray(0, 4096), Buffer.alloc(file.length - 4096)])],
])('screens are kept again after their file was %s', async (_what, damaged) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const folder = temporaryFolder();
  const run = () => new StateService(new FolderDatabases(folder));
  const before = run();
  await before.saveNavStack('bible', [root, text]);
  await before.platformCheck((db) => db.close());
  const file = join(folder, 'state.db');
  writeFileSync(file, damaged(readFileSync(file)));
  // Opening notices the damage, deletes the file and creates it anew before the save. The next
  // service must then read root alone.
  await run().saveNavStack('bible', [root]);
  expect((await run().getSavedNavStacks()).bible).toEqual([root]);
});
