/*
 * Checks that a kill during a download, an update or a deletion leaves a module either as it was
 * or as it should become, and nothing in between. While the file loads, it installs the old
 * version from a running library and then publishes the new one. Each case makes its change in
 * separate processes on folders of their own, kills them after different times, and opens the
 * folders again to compare them with the published files.
 */
import { cpSync, mkdtempSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { contentNeeds } from '../../../tests/stand-ins/content-needs';
import { killedProcess } from '../../../tests/stand-ins/killed-process';
import { writeSermons, type MadeSermons } from '../../../tests/stand-ins/sermon-files';
import { installedSermons, publish, runningLibrary } from '../../../tests/stand-ins/sermon-library';
import { silentPlayer } from '../../../tests/stand-ins/silent-player';
import { temporaryFolder } from '../../../tests/stand-ins/temporary-folder';
import { MessageService } from './sermon-service';
import type { InstalledSermons } from './sermon-sources';

const root = temporaryFolder();
/** So many sermons that writing them takes a while. */
const made = (version: string): MadeSermons => ({
  about: { title: 'Sermons', language: 'en', lastmodified: version },
  translations: { 1: version },
  sermons: Array.from({ length: 200 }, (_, index) => ({
    datetime: `${version === 'old' ? 47 : 48}-${1000 + index}`,
    id_translation: 1,
    title: version,
    paragraphs: Object.fromEntries(
      Array.from({ length: 30 }, (_, number) => [number + 1, `${version} word ${number}`]),
    ),
  })),
});
/**
 * Each version has its own folder, with 200 sermons of 30 paragraphs. Dates, titles and words all
 * differ between the versions, so a mixture of the two would show.
 */
const published = Object.fromEntries(
  ['old', 'new'].map((version) => {
    const folder = mkdtempSync(join(root, `${version}-`));
    writeSermons(folder, 'message', 1, made(version));
    return [version, folder];
  }),
);
const served = mkdtempSync(join(root, 'served-'));
const host = await runningLibrary(served);
/**
 * A new service for each call, as after a restart of the app: what it finds comes from the folder,
 * not from the memory of an earlier one.
 */
const start = (folder: string) => {
  const needs = contentNeeds(folder, host);
  return new MessageService(needs, silentPlayer(needs.files));
};

/** Every title, paragraph and hit. */
async function contents(sermons: InstalledSermons | MessageService) {
  const module = await sermons.getModule(1);
  const titles = await module.getSermons();
  const paragraphs = [];
  for (const one of titles) paragraphs.push(await module.getVerses(one));
  // The word stands in every paragraph, so the hits cover the module's whole search table.
  const { results } = await module.searchFulltext(new Set(['P']), 'word');
  // Puts the texts into the results themselves, so it must come before they are read below.
  await module.readHits(results, new Set(), '');
  return { titles, paragraphs, hits: results.map(({ metaInfo, verseText }) => [metaInfo, verseText]) };
}

/**
 * The order counts: `old` is fetched while the old version is published, `record` after the new
 * one has replaced it. `before` is then an app with the old version, for which there is an update.
 */
const before = mkdtempSync(join(root, 'app-'));
publish(published['old'], served);
const [old] = await start(before).getOnlineModules();
await start(before).downloadModule(old);
publish(published['new'], served);
const [record] = await start(before).getOnlineModules();

// Each row has a name, whether the old version is installed at the start, the program text of the
// change, and the versions that are listed once it is done.
it.each([
  ['a download', false, `say('begins'); await service.downloadModule(${JSON.stringify(record)})`, ['new']],
  // Until all is fetched, nothing is written.
  [
    'an update',
    true,
    `await service.updateModule(${JSON.stringify({ ...old, new: record })}, (p) => p === '100' && say(p))`,
    ['new'],
  ],
  ['a deletion', true, `say('begins'); await service.deleteModule({ id: 1 })`, []],
])('finds a module whole after a kill during %s', async (_what, installed, change, after) => {
  // The different times let the kills fall on different steps of the change. All run side by side,
  // so each needs a folder of its own.
  const kills = [0, 5, 15, 40, 80, 150, 250].map(async (milliseconds) => {
    const folder = mkdtempSync(join(root, 'killed-'));
    if (installed) cpSync(before, folder, { recursive: true });
    const said = await killedProcess(
      milliseconds,
      `import { contentNeeds } from './tests/stand-ins/content-needs.ts';
      import { silentPlayer } from './tests/stand-ins/silent-player.ts';
      import { MessageService } from './src/content/sermons/sermon-service.ts';
      const needs = contentNeeds(${JSON.stringify(folder)}, '${host}');
      const service = new MessageService(needs, silentPlayer(needs.files));
      await service.getModules();
      ${change};
      say('done');
      setInterval(() => {}, 1000);`,
    );
    const service = start(folder);
    const versions = (await service.getModules()).map(({ lastmodified }) => lastmodified);
    // After "done" only the new state is right; before it, the old one is too. An update that was
    // cut off may thus list "old" or "new", and a deletion "old" or nothing.
    expect(said.includes('done') ? [after] : [installed ? ['old'] : [], after]).toContainEqual(versions);
    for (const version of versions) {
      // The right version in the catalogue is not enough: titles, paragraphs and hits must equal
      // those of the published files.
      expect(await contents(service)).toEqual(await contents(installedSermons(published[version], 'message')));
    }
  });
  await Promise.all(kills);
});
