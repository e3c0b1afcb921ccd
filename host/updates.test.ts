/*
 * Takes small made-up builds through publishing, checking, fetching and installing, with real
 * files in a temporary folder for each test. An update goes through `check`, `download` and
 * `install` in that order, and the pages being served change only with the last. A new `Updates`
 * on the same folder plays the next start of the app, while one that is kept plays the run that is
 * still going. Removing or altering published files stands for a lost network or a damaged
 * release.
 */
import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { temporaryFolder } from '../tests/stand-ins/temporary-folder';
import { publishUpdate, Updates } from './updates';

/**
 * The version is written twice: into the page, where `shown` reads it back, and into the
 * changelog, the only place in the build that states it as data.
 */
function built(folder: string, version: string): string {
  const pages = join(folder, `built ${version}`);
  mkdirSync(join(pages, 'assets'), { recursive: true });
  writeFileSync(join(pages, 'index.html'), `<p>${version}</p>`);
  writeFileSync(join(pages, 'assets/changelog.json'), JSON.stringify({ currentVersion: version }));
  return pages;
}
const shown = (updates: Updates) => readFileSync(join(updates.pages, 'index.html'), 'utf8');

test('a new version is shown once all of it is what was published, until the app itself is replaced', async () => {
  const folder = temporaryFolder();
  const own = built(folder, '1.0');
  const published = join(folder, 'published');
  // Other pages can be passed in to act as an app that was itself replaced by a newer one.
  const start = (pages = own) => new Updates(join(folder, 'updates'), pages, published);
  await publishUpdate(own, published);
  // The published version is the one already running, so there is nothing to offer.
  expect(await start().check()).toBeUndefined();

  await publishUpdate(built(folder, '1.1'), published);
  const updates = start();
  expect(await updates.check()).toBe('1.1');
  const page = join(published, '1.1/index.html');
  const good = readFileSync(page);
  writeFileSync(page, '<script>alert(1)</script>');
  // The altered page no longer matches what was published, and the error names it. With nothing
  // fetched whole, installing has to fail too.
  await expect(updates.download()).rejects.toThrow('index.html');
  await expect(updates.install()).rejects.toThrow();
  expect(shown(start())).toBe('<p>1.0</p>');

  writeFileSync(page, good);
  await updates.download();
  await updates.install();
  // The running instance switches at once, and a new start finds the same version on disk.
  expect([shown(updates), shown(start())]).toEqual(['<p>1.1</p>', '<p>1.1</p>']);
  expect(await start().check()).toBeUndefined();
  // The app's own 1.2 wins over the installed 1.1, which would otherwise take it back a version.
  expect(shown(start(built(folder, '1.2')))).toBe('<p>1.2</p>');
});

test('a window that was open before the update still gets the files of its own version', async () => {
  const folder = temporaryFolder();
  const own = built(folder, '1.0');
  // Exists only in 1.0, as a file does whose name changes with its content. An open window may
  // still ask for it after the update.
  writeFileSync(join(own, 'chunk-11111111.js'), '');
  await publishUpdate(built(folder, '1.1'), join(folder, 'published'));
  const updates = new Updates(join(folder, 'updates'), own, join(folder, 'published'));
  await updates.check();
  await updates.download();
  // Another window looks too, and the network is gone.
  rmSync(join(folder, 'published'), { recursive: true });
  // A failed check must not lose the version fetched before it, which is installed next.
  await expect(updates.check()).rejects.toThrow();
  await updates.install();
  // The chunk is missing from 1.1, so it comes from the old folder, while a name that both
  // versions have comes from the new one.
  expect(updates.folderOf('chunk-11111111.js')).toBe(own);
  expect(updates.folderOf('index.html')).toBe(updates.pages);
});

test('fetching the next version leaves the pages of the running one', async () => {
  const folder = temporaryFolder();
  const own = built(folder, '1.0');
  const published = join(folder, 'published');
  const start = () => new Updates(join(folder, 'updates'), own, published);
  // Publishes and fetches a version with a new `Updates`, but leaves installing it to the caller.
  const fetched = async (version: string) => {
    await publishUpdate(built(folder, version), published);
    const updates = start();
    await updates.check();
    await updates.download();
    return updates;
  };
  await (await fetched('1.1')).install();
  const running = await fetched('1.2');
  // 1.2 is fetched but not installed, so both the run that fetched it and a new start stay with
  // 1.1.
  expect([shown(running), shown(start())]).toEqual(['<p>1.1</p>', '<p>1.1</p>']);
});

test('what one window has fetched can be installed whatever another one fetches', async () => {
  const folder = temporaryFolder();
  const published = join(folder, 'published');
  const updates = new Updates(join(folder, 'updates'), built(folder, '1.0'), published);
  await publishUpdate(built(folder, '1.1'), published);
  await updates.check();
  await updates.download();
  rmSync(join(published, '1.1'), { recursive: true });
  // Succeeds although the published files are gone, because 1.1 has already been fetched.
  await updates.download();
  await updates.install();
  expect(shown(updates)).toBe('<p>1.1</p>');

  await publishUpdate(built(folder, '1.2'), published);
  await updates.check();
  await updates.download();
  await publishUpdate(built(folder, '1.3'), published);
  await updates.check();
  rmSync(join(published, '1.3'), { recursive: true });
  // 1.3 was found but can't be fetched any more. The install after it falls back on 1.2, the last
  // version that was fetched whole.
  await expect(updates.download()).rejects.toThrow();
  await updates.install();
  expect(shown(updates)).toBe('<p>1.2</p>');
});

test('a version that a power cut has damaged is left out, and can be fetched again', async () => {
  const folder = temporaryFolder();
  const own = built(folder, '1.0');
  await publishUpdate(built(folder, '1.1'), join(folder, 'published'));
  const start = () => new Updates(join(folder, 'updates'), own, join(folder, 'published'));
  const install = async (updates: Updates) => {
    await updates.check();
    await updates.download();
    await updates.install();
  };
  await install(start());
  // Empties the installed page, as a power cut can when a file's name is stored before its
  // content.
  writeFileSync(join(start().pages, 'index.html'), '');
  const complaint = vi.spyOn(console, 'error').mockImplementation(() => undefined);
  const updates = start();
  expect(shown(updates)).toBe('<p>1.0</p>');
  complaint.mockRestore();
  // The damaged 1.1 must not count as present, or fetching it again would change nothing.
  await install(updates);
  expect(shown(start())).toBe('<p>1.1</p>');
});

test('a published path never leads out of its folder', async () => {
  const folder = temporaryFolder();
  const release = { version: '2', contract: 1, files: { 'index.html': '', '../../x': '' } };
  writeFileSync(join(folder, 'latest.json'), JSON.stringify(release));
  // The path that climbs out is already refused by `check`, so no download can begin with it.
  await expect(new Updates(join(folder, 'updates'), built(folder, '1'), folder).check()).rejects.toThrow('known');
});
