import { existsSync, mkdtempSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import Sqlite from 'better-sqlite3';
import { beforeEach, expect, it, vi } from 'vitest';
import { DataFolder } from '../../../host/data-folder';
import { startHost } from '../../../host/host';
import { contentNeeds } from '../../../tests/stand-ins/content-needs';
import { madeSongs, writeBook, writeMusicsheets, type MadeBook } from '../../../tests/stand-ins/entry-files';
import { entryLibrary } from '../../../tests/stand-ins/entry-library';
import { connectPage } from '../../../tests/stand-ins/host-page';
import { silentPlayer } from '../../../tests/stand-ins/silent-player';
import { temporaryFolder } from '../../../tests/stand-ins/temporary-folder';
import type { SongContentParams } from '../../services/content-address';
import type { ContentUpdatedEvent, ModuleRecord } from '../module-record';
import { SongsService } from './songs-service';

const record = (lastmodified: string): ModuleRecord => ({
  id: 1,
  title: `Songs of ${lastmodified}`,
  language: 'en',
  languages: ['de', 'en', 'fr'],
  lastmodified,
  entries: 4,
});
const versions = { old: record('2026-01-01'), new: record('2026-02-02') };
const outdated = { ...versions.old, new: versions.new };

const old = temporaryFolder();
writeBook(old, 'songbooks1.db', 'songs', madeSongs);
writeMusicsheets(old, 'songbooks1m.db', [[2, 'G', 'old'], [2, 'D#', 'old'], [7, 'A', 'old'], [11, 'A', 'old'], [11, 'F#m', 'old']]); // prettier-ignore

/** Song 7 has gone, song 2 has lost its German text, song 11 has other keys and an odd language; song 10 is as it was. */
const changed: MadeBook = {
  2: { columns: { key: '["G","D#"]', suffix: 'b', writer_text: 'Eva' }, languages: { en: { title: 'New hope', verses: { 1: 'A <b>NEW</b><br>ÄON' } } } }, // prettier-ignore
  10: madeSongs[10],
  11: { columns: { key: '["F#m","H","B"]' }, languages: madeSongs[11].languages },
};
const newer = temporaryFolder();
writeBook(newer, 'songbooks1.db', 'songs', changed);
writeMusicsheets(newer, 'songbooks1m.db', [[2, 'G', 'new'], [2, 'D#', 'new'], [11, 'B', 'new']]); // prettier-ignore
const changes = new Sqlite(join(newer, 'songbooks1.db'));
changes.exec(`CREATE TABLE library_changes (entry, translation, lastmodified TEXT);
  INSERT INTO library_changes VALUES (2, NULL, '2026-02-02'), (10, NULL, '2025-12-31'), (11, NULL, '2026-02-02');
  INSERT INTO verses VALUES (11, 'ENG', 1, 'Noon')`);
changes.close();

const library = await entryLibrary(old, [versions.old]);
const publish = (version: 'old' | 'new') => library.publish(version === 'old' ? old : newer, [versions[version]]);

let folder: string;
let service: SongsService;
let notices: ContentUpdatedEvent[];
const start = (needs = contentNeeds(folder, library.host)) => {
  const songs = new SongsService(needs, silentPlayer(needs.files));
  notices = [];
  songs.contentUpdated$.subscribe((notice) => notices.push(notice));
  return songs;
};
/** Everything that can be read of the songbook. */
const content = async (songs = service) => {
  const [module] = await songs.getModules();
  if (!module) return 'nothing';
  const book = await songs.getModule(1);
  const sheets: Record<string, string> = {};
  for (const songNumber of [2, 7, 10, 11]) {
    for (const [key, sheet] of await book.getMusicsheets({ songNumber }))
      sheets[`${songNumber} ${key}`] = sheet.split(',')[1];
  }
  const list = (await book.getSongs([])).map((song) => `${song.songNumber} ${song.songLanguageCode} ${song.songTitle}`);
  const { results } = await book.searchFulltext(new Set(['P']), 'e');
  return {
    title: module.title,
    musicsheets: module.musicsheets,
    list,
    sheets,
    found: results.map((hit) => hit.metaInfo),
  };
};

const rowsOfSongs = (folder: string) => {
  const db = new Sqlite(join(folder, 'songbooks1.db'), { readonly: true });
  const rows = db.prepare('SELECT * FROM songs ORDER BY number').all();
  db.close();
  return rows;
};

beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  library.instead = {};
  publish('old');
  folder = mkdtempSync(join(temporaryFolder(), 'app-'));
  service = start();
});

it('fetches, replaces and deletes the music sheets of an open songbook', async () => {
  await service.downloadModule(versions.old);
  const book = await service.getModule(1);
  expect((await service.getModules())[0].musicsheets).toBe(false);
  expect((await book.getMusicsheets({ songNumber: 2 })).size).toBe(0);
  const progress: string[] = [];
  await service.downloadMusicsheets(1, (percent) => progress.push(percent));
  expect(progress.at(-1)).toBe('100');
  expect((await service.getModules())[0].musicsheets).toBe(true);
  expect((await book.getMusicsheets({ songNumber: 2 })).size).toBe(2);

  publish('new');
  library.instead['songbooks/1m.db'] = { status: 503 };
  await expect(service.downloadMusicsheets(1)).rejects.toThrow('503');
  expect((await book.getMusicsheets({ songNumber: 2 })).get('G')).toContain('old');
  library.instead = {};
  await service.downloadMusicsheets(1);
  expect((await book.getMusicsheets({ songNumber: 2 })).get('G')).toContain('new');

  await service.deleteMusicsheets(1);
  expect((await book.getMusicsheets({ songNumber: 2 })).size).toBe(0);
  expect((await service.getModules())[0].musicsheets).toBe(false);
  expect(existsSync(join(folder, 'songbooks1m.db'))).toBe(false);
  expect(await book.getSongs()).toHaveLength(6);
});

it('updates the changed songs with their sheets, and keeps a sheet that can not be had', async () => {
  await service.downloadModule(versions.old);
  await service.downloadMusicsheets(1);
  publish('new');
  library.instead['/2026-02-02/FSm'] = { status: 200, body: '<html>Log in</html>' };
  const progress: string[] = [];
  notices = [];
  await service.updateModule(outdated, (percent) => progress.push(percent));
  expect(await content()).toEqual({
    title: versions.new.title,
    musicsheets: true,
    list: ['2 en New hope', '10 en Dawn', '11 en Noon'],
    sheets: { '2 G': 'new', '2 D#': 'new', '11 F#m': 'old', '11 B': 'new' },
    found: ['2 New hope - #1', '10 Dawn - #6'],
  });
  expect(progress).toEqual(['17', '33', '50', '67', '83', '100']);
  expect(await service.getSongsUpdates(1)).toEqual([2, 11]);
  expect(notices).toEqual([
    { moduleId: [1], contentParams: { songNumber: 7 }, type: 'delete' },
    { moduleId: [1], contentParams: { songNumber: 2 }, type: 'update' },
    { moduleId: [1], contentParams: { songNumber: 11 }, type: 'update' },
  ]);
  const search = await (await service.getModule(1)).searchFulltext(new Set(['E']), 'new äon');
  expect(search.results).toHaveLength(1);
  expect(rowsOfSongs(folder)).toEqual(rowsOfSongs(newer));
});

it('updates the songs also when another window has fetched or deleted their music sheets', async () => {
  const other = start();
  await service.downloadModule(versions.old);
  await service.getModule(1);
  await other.downloadMusicsheets(1);
  publish('new');
  await service.updateModule(outdated);
  expect(await content(start())).toMatchObject({ title: versions.new.title, sheets: { '2 G': 'new' } });

  service = start();
  await service.getModule(1);
  await other.deleteMusicsheets(1);
  publish('old');
  await service.updateModule({ ...versions.new, new: versions.old });
  expect(await content(start())).toMatchObject({ title: versions.old.title, sheets: {} });
});

it('shows the music sheets that another window has fetched, and not those that it has deleted', async () => {
  const other = start();
  for (const songs of [service, other]) songs.followOtherWindows();
  await service.downloadModule(versions.old);
  const shown = async () => (await (await service.getModule(1)).getMusicsheets({ songNumber: 2 })).size;
  expect(await shown()).toBe(0);
  await other.downloadMusicsheets(1);
  await expect.poll(shown).toBe(2);
  await other.deleteMusicsheets(1);
  await expect.poll(shown).toBe(0);
});

it('updates more music sheets than fit into one message to the process behind the window', async () => {
  const data = new DataFolder('desktop', join(folder, 'data'));
  data.make();
  const host = await startHost({ setting: 'desktop', folder: data, pages: folder });
  const { databases, files } = await connectPage(host.address);
  service = start(contentNeeds(folder, library.host, databases, files));
  await service.downloadModule(versions.old);
  await service.downloadMusicsheets(1);
  publish('new');
  const length = 53_000_000;
  for (const key of ['G', 'DS']) library.instead[`/${key}`] = { status: 200, body: key[0].repeat(length) };
  await service.updateModule(outdated);
  await host.close();
  const sheets = new Sqlite(join(data.root, 'songbooks1m.db'));
  expect(sheets.prepare('SELECT length(musicsheet) FROM musicsheets WHERE number = 2').pluck().all()).toEqual([length, length]); // prettier-ignore
  sheets.close();
});

it('updates the songs also when their music sheets are damaged, and fetches those anew', async () => {
  await service.downloadModule(versions.old);
  await service.downloadMusicsheets(1);
  writeFileSync(join(folder, 'songbooks1m.db'), 'damaged');
  service = start();
  publish('new');
  await service.updateModule(outdated);
  expect(await content()).toMatchObject({ title: versions.new.title, sheets: {} });
  await service.downloadMusicsheets(1);
  expect(await content()).toMatchObject({ sheets: { '2 G': 'new' } });
});

it('never gives a hit from before an update the text of another song', async () => {
  await service.downloadModule(versions.old);
  const songs = await service.getModule(1);
  const { results } = await songs.searchFulltext(new Set(), 'noon');
  publish('new');
  await service.updateModule(outdated);
  await songs.readHits(results, new Set(), 'noon');
  expect(results.map((hit) => [hit.metaInfo, hit.verseText])).toEqual([['11 Noon - #1', '']]);
});

it('completes an address only with a language that the song has', async () => {
  await service.downloadModule(versions.old);
  const address = { songNumber: 2, songLanguageCode: 'de', verseNumber: 'de-3' };
  const complete = await service.getReadContentParamsMeta(1, address);
  expect(complete).toMatchObject({ ...address, songTitle: 'Hoffnung', songWriterText: 'Anna', songKeys: ['G', 'D#'] });
  expect(service.getReference(complete as SongContentParams, ['de-3'])).toBe('2 - Hoffnung de-3');
  expect(await service.getReadContentParamsMeta(1, { songNumber: 2, songLanguageCode: 'fr' })).toBeUndefined();
});

it('sorts hits by number, language and verse', () => {
  const places = ['2 de 9', '2 de 10', '2 en 1', '9 en 1', '10 en 1'];
  const hits = places.toReversed().map((place) => {
    const [number, songLanguageCode, verse] = place.split(' ');
    return { songNumber: Number(number), songLanguageCode, verseNumber: Number(verse), metaInfo: place };
  });
  service.sortSearchResults(hits, 'numberAsc');
  expect(hits.map((hit) => hit.metaInfo)).toEqual(places);
});

it.each<[string, object]>([
  ['a number', { full: [2], songs: [{ number: '1); DROP TABLE titles; --', i18n: {} }] }],
  ['a language', { full: [2], songs: [{ number: 2, i18n: { '../x': { title: '', audiourl: '', verses: {} } } }] }],
  ['a list of all songs', { songs: [] }],
])('refuses an update without %s that can be', async (_what, answer) => {
  await service.downloadModule(versions.old);
  const before = await content();
  library.instead['/2026-01-01'] = { status: 200, body: JSON.stringify(answer) };
  await expect(service.updateModule(outdated)).rejects.toThrow();
  expect(await content()).toEqual(before);
});
