import { cpSync, existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import Sqlite from 'better-sqlite3';
import { beforeEach, expect, it, vi } from 'vitest';
import { FolderDatabases } from '../../host/folder-databases';
import { contentNeeds } from '../../tests/stand-ins/content-needs';
import { FolderFiles } from '../../tests/stand-ins/folder-files';
import { killedApp } from '../../tests/stand-ins/killed-app';
import { onlineSide } from '../../tests/stand-ins/online-side';
import { silentPlayer } from '../../tests/stand-ins/silent-player';
import { temporaryFolder } from '../../tests/stand-ins/temporary-folder';
import type { PoemContentParams } from '../services/content-address';
import type { SqliteUpgrade } from '../services/storage/sqlite';
import { EntryCategoryService, type ChangedEntries, type EntryModule } from './entry-category-service';
import { InstalledModule } from './module-database';
import type { ContentUpdatedEvent, ModuleRecord } from './module-record';
import { InstalledSource, type ModuleSource } from './module-source';
import type { Recording } from './recorded-category-service';

/** Poems of which nothing is known but their titles: the least that such a category consists of. */
class Titles extends InstalledModule implements EntryModule {
  getRecordings = () =>
    this.rows<Recording & Record<string, unknown>>(
      `SELECT number AS entry, language_code AS translation, title, title AS translationTitle FROM titles
      WHERE audiourl <> '' ORDER BY number, language_code`,
    );
  forget = vi.fn();
  searchFulltext = async () => ({ results: [] });
  readHits = async () => {};
  getReadContentParams = async () => ({});
}

class TitlesSource extends InstalledSource<Titles> {
  protected open = async (id: number) => new Titles(id, await this.shelf.openFiles(id), this.logger);
  protected addReferences = async () => {};
  readMeta = async () => new Map<number, { title: string }>();
}

interface Update {
  full: number[];
  poems: { number: number; title: string | null }[];
}

class TitlesService extends EntryCategoryService<Titles, { title: string }, Update> {
  protected source = new TitlesSource(this.catalogue!, this.needs.loggerService) as ModuleSource<
    Titles,
    { title: string }
  >;
  protected withTitles = () => undefined;
  protected comparePlaces = () => 0;
  getReference = () => '';
  getPoemsUpdates = (moduleId: number) => this.getNewEntries(moduleId);
  protected fetchUpdate = async (_module: ModuleRecord, answer: Update) => answer;

  protected async writeUpdate(db: SqliteUpgrade, { full, poems }: Update): Promise<ChangedEntries> {
    const old = await db.all('SELECT DISTINCT number FROM module.titles');
    const removed = old.map((row) => row['number'] as number).filter((number) => !full.includes(number));
    for (const number of removed) await db.query('DELETE FROM module.titles WHERE number = ?', [number]);
    for (const { number, title } of poems) {
      await db.query('UPDATE module.titles SET title = ? WHERE number = ?', [title, number]);
    }
    return { removed: removed.map((number) => [number]), changed: poems.map(({ number }) => [number]) };
  }
}

const made = temporaryFolder();
const file = join(made, 'made.db');
const db = new Sqlite(file);
db.exec(`CREATE TABLE titles (number INTEGER, language_code TEXT, title TEXT NOT NULL, audiourl TEXT);
  INSERT INTO titles VALUES (1, 'de', 'Abend', 'x'), (1, 'en', 'Evening', 'x'), (2, 'en', 'Noon <1>', 'x'), (3, 'en', 'Dawn', '')`);
db.close();

const online = await onlineSide();
const recording = (place: string, body = 'sound') =>
  (online.answers[`/ext/readermobile/poems/audio/1/${place}`] = () => ({ body }));
const book: ModuleRecord = {
  id: 1,
  title: 'Day & night',
  language: 'en',
  languages: ['de', 'en'],
  lastmodified: '1 a',
  entries: 3,
};
const outdated = { ...book, new: { ...book, lastmodified: '2 b' } };
const poem = (poemNumber: number, poemLanguageCode: string): PoemContentParams => ({ poemNumber, poemLanguageCode });

let folder: string;
let service: TitlesService;
let player: ReturnType<typeof silentPlayer>;
let notices: ContentUpdatedEvent[];
beforeEach(async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  online.answers['/export/poembooks/1.db'] = () => ({ body: readFileSync(file) });
  for (const place of ['1/de', '1/en', '2/en']) recording(place);
  folder = mkdtempSync(join(made, 'app-'));
  const needs = contentNeeds(folder, online.host);
  player = silentPlayer(needs.files);
  service = new TitlesService('poems', needs, player);
  await service.downloadModule(book);
  notices = [];
  service.contentMediaUpdated$.subscribe((notice) => notices.push(notice));
  service.contentUpdated$.subscribe((notice) => notices.push(notice));
});

const play = (params: PoemContentParams) =>
  player.loadAudio('poems', 1, params, '', '', service.getAudioOnlinePath(1, params), -1, 7);
const state = (items: { title: string; download: boolean; delete: boolean }[]) =>
  items.map((item) => [item.title, item.download, item.delete]);

it('saves and deletes recordings, and moves the player along', async () => {
  play(poem(1, 'en'));
  await service.downloadMediaTranslation(1, poem(1, 'en'));
  expect(player.audioSource).toBe(service.getAudioLocalPath(1, poem(1, 'en')));
  expect(player.audioLocation).toBe(7);
  expect(await service.checkAudioDownloaded(1, poem(1, 'en'))).toBe(true);
  expect(state(await service.getMediaModules())).toEqual([['Day &amp; night', true, true]]);
  expect(state(await service.getMediaEntries(1))).toEqual([['1 - Evening', true, true], ['2 - Noon <1>', true, false]]); // prettier-ignore
  expect(state(await service.getMediaTranslations(1, 1))).toEqual([['Abend', true, false], ['Evening', false, true]]); // prettier-ignore

  const progress: string[] = [];
  await service.downloadMediaModule(1, (percent) => progress.push(percent));
  expect([...new Set(progress)]).toEqual(['50', '100']);
  expect(state(await service.getMediaModules())).toEqual([['Day &amp; night', false, true]]);

  await service.deleteMediaEntry(1, 1);
  expect(player.audioSource).toBe(`http://${online.host}/ext/readermobile/poems/audio/1/1/en`);
  expect(existsSync(join(folder, 'media/poems/1/1'))).toBe(false);
  expect(state(await service.getMediaEntries(1))).toEqual([['1 - Evening', true, false], ['2 - Noon <1>', false, true]]); // prettier-ignore
  expect(notices.at(-1)).toEqual({ moduleId: [1], contentParams: { poemNumber: 1 }, type: 'delete' });
});

it('offers a recording again whose file has gone, and lists those of a damaged module', async () => {
  await service.downloadMediaEntry(1, 1);
  rmSync(join(folder, 'media/poems/1/1/de'));
  expect(state(await service.getMediaTranslations(1, 1))).toEqual([['Abend', true, false], ['Evening', false, true]]); // prettier-ignore
  await service.downloadMediaModule(1);
  expect(state(await service.getMediaModules())).toEqual([['Day &amp; night', false, true]]);
  vi.spyOn(service, 'getModule').mockRejectedValue(new Error('damaged'));
  expect(state(await service.getMediaModules())).toEqual([['Day &amp; night', false, true]]);
});

it('takes the recordings along with their module, whenever the app is killed meanwhile', async () => {
  await service.downloadMediaModule(1);
  const found = new Set<string>();
  for (let calls = 0, killed = true; killed; calls++) {
    const copy = mkdtempSync(join(made, 'app-'));
    cpSync(folder, copy, { recursive: true });
    const app = killedApp(new FolderFiles(copy), new FolderDatabases(copy), calls);
    const needs = contentNeeds(copy, online.host, app.databases, app.files);
    await new TitlesService('poems', needs, player).deleteModule(book).catch(() => {});
    killed = app.killed;
    await app.end();

    const next = new TitlesService('poems', contentNeeds(copy, online.host), player);
    const saved = (await next.getMediaModules()).map((item) => item.download);
    found.add(JSON.stringify([saved, existsSync(join(copy, 'media/poems/1/1/de'))]));
  }
  expect([...found]).toEqual(['[[false],true]', '[[],false]']);
});

it('goes on after a recording that fails, and tells of it at the end', async () => {
  delete online.answers['/ext/readermobile/poems/audio/1/1/de'];
  await expect(service.downloadMediaModule(1)).rejects.toThrow('404');
  expect(state(await service.getMediaTranslations(1, 1))).toEqual([['Abend', true, false], ['Evening', false, true]]); // prettier-ignore
  expect(await service.checkAudioDownloaded(1, poem(2, 'en'))).toBe(true);
  expect(notices).toHaveLength(2);
});

it('does not try one recording after the other when nobody answers', async () => {
  const needs = contentNeeds(folder, '127.0.0.1:1');
  const download = vi.spyOn(needs.files, 'download');
  await expect(new TitlesService('poems', needs, player).downloadMediaModule(1)).rejects.toThrow('ECONNREFUSED');
  expect(download.mock.calls.length).toBeLessThan(3);
});

it('leaves nothing of a recording whose module is deleted before it has come', async () => {
  online.answers['/ext/readermobile/poems/audio/1/1/de'] = async () => {
    await service.deleteModule(book);
    return { body: 'sound' };
  };
  await expect(service.downloadMediaTranslation(1, poem(1, 'de'))).rejects.toThrow('deleted');
  expect(existsSync(join(folder, 'media/poems/1'))).toBe(false);
  await service.downloadModule(book);
  expect(state(await service.getMediaModules())).toEqual([['Day &amp; night', true, false]]);
});

it('a module that was deleted and comes back has no saved recordings', async () => {
  await service.downloadMediaModule(1);
  await service.deleteModule(book);
  await service.downloadModule(book);
  expect(state(await service.getMediaModules())).toEqual([['Day &amp; night', true, false]]);
  expect(await service.checkAudioDownloaded(1, poem(1, 'en'))).toBe(false);
});

const answer = (update: Update) =>
  (online.answers['/ext/readermobile/poems/updates/1/1 a'] = () => ({ body: JSON.stringify(update) }));

it('updates single entries, marks them as new and drops recordings that no longer fit', async () => {
  await service.downloadMediaModule(1);
  play(poem(2, 'en'));
  const module = await service.getModule(1);
  notices = [];
  answer({ full: [1, 3], poems: [{ number: 1, title: 'Night' }, { number: 3, title: 'Morning' }] }); // prettier-ignore
  await service.updateModule(outdated);
  expect(await service.getModule(1)).toBe(module);
  expect(module.forget).toHaveBeenCalled();
  expect((await module.getRecordings()).map((one) => one.title)).toEqual(['Night', 'Night']);
  expect((await service.getModules())[0].lastmodified).toBe('2 b');
  expect(await service.getPoemsUpdates(1)).toEqual([1, 3]);
  expect(player.audioSource).toBe('');
  expect(state(await service.getMediaModules())).toEqual([['Day &amp; night', true, false]]);
  expect(notices.slice(3)).toEqual([
    { moduleId: [1], contentParams: { poemNumber: 2 }, type: 'delete' },
    { moduleId: [1], contentParams: { poemNumber: 1 }, type: 'update' },
    { moduleId: [1], contentParams: { poemNumber: 3 }, type: 'update' },
  ]);
});

it('leaves everything as it was when an update fails half-way', async () => {
  await service.downloadMediaModule(1);
  notices = [];
  answer({ full: [1, 3], poems: [{ number: 1, title: 'Night' }, { number: 3, title: null }] }); // prettier-ignore
  await expect(service.updateModule(outdated)).rejects.toThrow('NOT NULL');
  expect((await (await service.getModule(1)).getRecordings()).map((one) => one.title)).toEqual(['Abend', 'Evening', 'Noon <1>']); // prettier-ignore
  expect((await service.getModules())[0].lastmodified).toBe('1 a');
  expect(await service.getPoemsUpdates(1)).toEqual([]);
  expect(state(await service.getMediaModules())).toEqual([['Day &amp; night', false, true]]);
  expect(notices).toEqual([]);
  answer({ full: [1, 2, 3], poems: [] });
  await service.updateModule(outdated);
  expect((await service.getModules())[0].lastmodified).toBe('2 b');
});
