/*
 * Kills a process at different moments while it installs, updates and deletes a songbook in a
 * loop, then opens its folder with a new service. What is found must be one of the states between
 * two finished steps, never a mixture. To make that visible, each title, verse and sheet carries
 * the name of its version, and contents() counts them by version. The book is large enough for
 * kills to fall into the middle of writing.
 */
import { mkdtempSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { contentNeeds } from '../../../tests/stand-ins/content-needs';
import { writeBook, writeMusicsheets, type MadeBook } from '../../../tests/stand-ins/entry-files';
import { entryLibrary } from '../../../tests/stand-ins/entry-library';
import { killedProcess } from '../../../tests/stand-ins/killed-process';
import { silentPlayer } from '../../../tests/stand-ins/silent-player';
import { temporaryFolder } from '../../../tests/stand-ins/temporary-folder';
import { SongsService } from './songs-service';

const root = temporaryFolder();
const record = (version: string) => ({
  id: 1,
  title: version,
  language: 'en',
  languages: ['en'],
  lastmodified: version,
});
const numbers = Array.from({ length: 150 }, (_, index) => index + 1);
/**
 * Ten songs have one key and so one sheet. The others have an empty list of keys.
 */
const withSheet = numbers.slice(0, 10);

/** So many songs that writing them takes a while. */
function publish(version: string): string {
  const folder = mkdtempSync(join(root, `${version}-`));
  // Twenty verses a song, each beginning with the version, which makes 150 × 20 = 3000 verses that
  // a search for the version has to find.
  const verses = Object.fromEntries(numbers.slice(0, 20).map((index) => [index, `${version} word ${index}`]));
  const song = (number: number) => ({
    columns: { key: withSheet.includes(number) ? '["A"]' : '[]' },
    languages: { en: { title: version, verses } },
  });
  const book: MadeBook = Object.fromEntries(numbers.map((number) => [number, song(number)]));
  writeBook(folder, 'songbooks1.db', 'songs', book);
  writeMusicsheets(folder, 'songbooks1m.db', withSheet.map((number) => [number, 'A', version])); // prettier-ignore
  return folder;
}
const old = publish('old');
const library = await entryLibrary(old, [record('old')]);
library.publish(publish('new'), [record('new')], old);

const start = (folder: string) => {
  const needs = contentNeeds(folder, library.host);
  return new SongsService(needs, silentPlayer(needs.files));
};

/** The versions of everything that stands in the module, and how much of it. */
async function contents(service: SongsService): Promise<string[]> {
  // A book that is not installed gives an empty list, which is a valid state before the first
  // download and after a deletion.
  const [module] = await service.getModules();
  if (!module) return [];
  const songs = await service.getModule(1);
  const texts = [module.lastmodified, ...(await songs.getSongs()).map(({ songTitle }) => songTitle)];
  for (const songNumber of numbers) {
    for (const { text } of (await songs.getVerses({ songNumber })).values()) texts.push(text.split(' ')[0]);
    // The version stands after the first comma of what getMusicsheets returns.
    for (const sheet of (await songs.getMusicsheets({ songNumber })).values())
      texts.push(`sheet ${sheet.split(',')[1]}`);
  }
  // Searching for both versions also uncovers a search index that was left behind by the other
  // one.
  for (const version of ['old', 'new']) {
    const { results } = await songs.searchFulltext(new Set(), version);
    texts.push(...results.map(() => `found ${version}`));
  }
  // Counts equal texts and lists them in the order they first appear, so a single stray verse
  // shows up as an extra line or a wrong number.
  return [...new Set(texts)].map((text) => `${texts.filter((one) => one === text).length} ${text}`);
}

/**
 * 1 lastmodified + 150 titles + 3000 verses = 3151, and the search finds the 3000 verses. The
 * order of the lines must match the order in which contents() collects.
 */
const whole = (version: string) => [`3151 ${version}`, `3000 found ${version}`];
const withSheets = (version: string) => [`3151 ${version}`, `10 sheet ${version}`, `3000 found ${version}`];

it('finds a songbook whole, whenever it was killed while the book came, changed and went', async () => {
  const kill = async (milliseconds: number) => {
    const folder = mkdtempSync(join(root, 'killed-'));
    await killedProcess(
      milliseconds,
      `
      import { contentNeeds } from './tests/stand-ins/content-needs.ts';
      import { silentPlayer } from './tests/stand-ins/silent-player.ts';
      import { SongsService } from './src/content/songs/songs-service.ts';
      const needs = contentNeeds(${JSON.stringify(folder)}, '${library.host}');
      const service = new SongsService(needs, silentPlayer(needs.files));
      say('begins');
      while (true) {
        await service.downloadModule(${JSON.stringify(record('old'))});
        await service.downloadMusicsheets(1);
        await service.updateModule(${JSON.stringify({ ...record('old'), new: record('new') })});
        await service.deleteModule({ id: 1 });
      }`,
    );
    const found = await contents(start(folder));
    // The new version without sheets is missing on purpose: the update starts with the old sheets
    // in place and has to replace them together with the songs.
    expect([[], whole('old'), withSheets('old'), withSheets('new')]).toContainEqual(found);
  };
  // Four lanes of six rounds make 24 kills, each in its own folder, with delays from 0 to 23 × 23
  // = 529 milliseconds in steps of 23.
  const lanes = [0, 1, 2, 3].map(async (lane) => {
    for (let round = 0; round < 6; round++) await kill((round * 4 + lane) * 23);
  });
  await Promise.all(lanes);
});
