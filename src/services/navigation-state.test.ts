import 'fake-indexeddb/auto';
import { describe, expect, it } from 'vitest';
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
    await service.platformCheck<unknown>(
      (db) => db.query("REPLACE INTO stacks VALUES ('poems', '[{')"),
      (db) => db.put('stacks', { category: 'poems', stack: [{ page: 7 }] }),
    );
    const stacks = await new StateService(databases).getSavedNavStacks();
    expect([stacks.bible, stacks.poems]).toEqual([[root, text], [{ page: 'poems-home', params: {} }]]);
  });
});
