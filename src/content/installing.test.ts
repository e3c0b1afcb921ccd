import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { DataFolder } from '../../host/data-folder';
import { FolderDatabases } from '../../host/folder-databases';
import { madeBibles, writeBible } from '../../tests/stand-ins/bible-files';
import { contentNeeds } from '../../tests/stand-ins/content-needs';
import { FolderFiles } from '../../tests/stand-ins/folder-files';
import { killedApp } from '../../tests/stand-ins/killed-app';
import { onlineSide, type OnlineAnswer } from '../../tests/stand-ins/online-side';
import { temporaryFolder } from '../../tests/stand-ins/temporary-folder';
import { BibleService } from './bible/bible-service';
import type { ContentUpdatedEvent, ModuleRecord } from './module-record';

const made = temporaryFolder();
const newFolder = () => mkdtempSync(join(made, 'app-'));
const file = (text: string): Buffer => {
  const name = `${text}.db`;
  writeBible(made, name, { ...madeBibles[1], verses: [[1, 1, 1, text]] });
  return readFileSync(join(made, name));
};
const versions = { old: file('old'), new: file('new') };
const record = (id: number, lastmodified: string): ModuleRecord => ({
  id,
  title: `Bible ${id}`,
  shortname: `B${9 - id}`,
  language: 'en',
  lastmodified,
});
const outdated = { ...record(1, 'old'), new: record(1, 'new') };

const online = await onlineSide();
const serve = (id: number, answer: OnlineAnswer) => (online.answers[`/export/bible/${id}.db`] = () => answer);

let folder: string;
let bibles: BibleService;
let notices: ContentUpdatedEvent[];
const start = (needs = contentNeeds(folder, online.host)) => {
  const service = new BibleService(needs);
  notices = [];
  service.contentUpdated$.subscribe((notice) => notices.push(notice));
  return service;
};
const text = async (id: number, service = bibles) =>
  (await (await service.getModule(id)).getVerses({ bookNumber: 1, chapterNumber: 1 })).get(1);
const listed = async (service = bibles) =>
  (await service.getModules()).map(({ id, lastmodified }) => [id, lastmodified]);

beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  folder = newFolder();
  bibles = start();
  serve(1, { body: versions.old });
  serve(2, { body: versions.old });
});

it('installs, lists and deletes modules, and tells of each change once', async () => {
  expect(await listed()).toEqual([]);
  const progress: string[] = [];
  await bibles.downloadModule(record(1, 'old'), (percent) => progress.push(percent));
  await bibles.downloadModule(record(2, 'old'));
  expect(progress.at(-1)).toBe('100');
  expect(await listed()).toEqual([[2, 'old'], [1, 'old']]); // prettier-ignore
  await bibles.deleteModule({ id: 1 });
  await bibles.deleteLocalModules();
  expect(await listed()).toEqual([]);
  expect(notices).toEqual([
    { moduleId: [1], type: 'download' },
    { moduleId: [2], type: 'download' },
    { moduleId: [1], type: 'delete' },
    { type: 'delete' },
  ]);
  await expect(text(1)).rejects.toThrow('not installed');
});

it('updates a module under the hands of its reader', async () => {
  await bibles.downloadModule(record(1, 'old'));
  const before = await bibles.getModule(1);
  expect(await bibles.getReadContentParamsMeta(1, { bookNumber: 1, chapterNumber: 2 })).toMatchObject({
    bookTitle: 'Genesis',
  });
  serve(1, { body: versions.new });
  const updated = bibles.updateModule(outdated);
  const reading: Promise<unknown>[] = [];
  while ((await bibles.getModule(1)) === before) {
    reading.push(text(1));
    await new Promise(setImmediate);
  }
  reading.push(text(1));
  await updated;
  expect([...new Set(await Promise.all(reading))]).toEqual(['old', 'new']);
  expect(await listed()).toEqual([[1, 'new']]);
  expect(notices.slice(1)).toEqual([{ moduleId: [1], type: 'update' }]);
});

it('shows another window what was installed, updated and deleted here, and lets both fetch the same module', async () => {
  const other = new BibleService(contentNeeds(folder, online.host));
  for (const service of [bibles, other]) service.followOtherWindows();
  expect(await listed(other)).toEqual([]);
  await bibles.downloadModule(record(1, 'old'));
  await expect.poll(() => listed(other)).toEqual([[1, 'old']]);
  expect(await text(1, other)).toBe('old');
  serve(1, { body: versions.new });
  await bibles.updateModule(outdated);
  await expect.poll(() => text(1, other)).toBe('new');
  await Promise.all([bibles, other].map((service) => service.downloadModule(record(2, 'old'))));
  await bibles.deleteModule({ id: 1 });
  await expect.poll(() => listed(other)).toEqual([[2, 'old']]);
});

it.each<[string, OnlineAnswer]>([
  ['is missing', { status: 404, body: 'none' }],
  ['is a login page', { body: '<html>Log in</html>' }],
  ['breaks off', { body: versions.new.subarray(0, 5000), length: versions.new.length }],
  ['is damaged', { body: Buffer.concat([versions.new.subarray(0, 40), Buffer.alloc(9000, 7)]) }],
  ['is empty', { body: '' }],
])('keeps what is installed when the new file %s, and tries again', async (_what, answer) => {
  await bibles.downloadModule(record(1, 'old'));
  serve(1, answer);
  serve(2, answer);
  await expect(bibles.updateModule(outdated)).rejects.toThrow();
  await expect(bibles.downloadModule(record(2, 'new'))).rejects.toThrow();
  expect(await listed()).toEqual([[1, 'old']]);
  expect(await text(1)).toBe('old');
  expect(notices).toHaveLength(1);
  serve(1, { body: versions.new });
  await bibles.updateModule(outdated);
  expect(await text(1)).toBe('new');
});

it('deletes and installs a module whose file has gone or is damaged', async () => {
  await bibles.downloadModule(record(1, 'old'));
  await bibles.downloadModule(record(2, 'old'));
  bibles = start();
  rmSync(join(folder, 'bible1.db'));
  writeFileSync(join(folder, 'bible2.db'), 'damaged');
  await expect(text(2)).rejects.toThrow();
  await bibles.deleteModule({ id: 1 });
  await bibles.downloadModule(record(2, 'new'));
  expect(await listed()).toEqual([[2, 'new']]);
  expect(await text(2)).toBe('old');
});

it('refuses ids that would lead to other files', async () => {
  const id = '/../user' as unknown as number;
  await expect(bibles.deleteModule({ id })).rejects.toThrow('Not a module');
  await expect(bibles.downloadModule({ ...record(1, 'old'), id })).rejects.toThrow('Not a module');
  expect(() => bibles.getAudioLocalPath(1, { bookNumber: '..' as never, chapterNumber: 1 })).toThrow('Neither');
});

describe('an app that is killed', () => {
  const changes: [string, string[], (service: BibleService) => Promise<void>, unknown[][]][] = [
    ['a download', [], (service) => service.downloadModule(record(1, 'new')), [[1, 'new']]],
    ['an update', ['old'], (service) => service.updateModule(outdated), [[1, 'new']]],
    ['a deletion', ['old'], (service) => service.deleteModule({ id: 1 }), []],
  ];

  it.each(changes)(
    'during %s finds each module as it was or as it should be',
    async (_what, installed, change, after) => {
      const moments = { before: 0, after: 0 };
      for (let calls = 0, killed = true; killed; calls++) {
        folder = newFolder();
        serve(1, { body: versions.old });
        const before = installed.map((version) => [1, version]);
        if (installed.length) await start().downloadModule(record(1, 'old'));
        serve(1, { body: versions.new });

        const app = killedApp(new FolderFiles(folder), new FolderDatabases(folder), calls);
        await change(start(contentNeeds(folder, online.host, app.databases, app.files))).catch(() => {});
        killed = app.killed;
        await app.end();

        new DataFolder('desktop', folder).removeParts();
        bibles = start();
        const now = await listed();
        expect(readdirSync(folder).filter((name) => /new|part/.test(name))).toEqual([]);
        expect([before, after]).toContainEqual(now);
        for (const [, version] of now) expect(await text(1)).toBe(version);
        moments[now.toString() === after.toString() ? 'after' : 'before']++;
        await change(bibles);
        expect(await listed()).toEqual(after);
      }
      expect(moments.before).toBeGreaterThan(3);
      expect(moments.after).toBeGreaterThan(3);
    },
  );
});
