/*
 * Interrupts restores of user data at many moments and checks that the browser's storage then
 * holds either all of the restore or nothing of it. The pages offer the app's services without
 * screens, so each step is a call through `page.evaluate`. The first test reloads the page in the
 * middle of its own restore; the second closes a tab that restores while another tab writes. Both
 * also count the restores that left nothing behind, because a run in which every restore had
 * finished would prove nothing.
 */
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { type BrowserContext, chromium, type Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { findBrowser } from '../host/app-window';
import { startLibrary } from '../library/server';
import type { UserDataBackup } from '../src/usercontent/backup/user-data-backup';
import type { RestoreMode } from '../src/usercontent/backup/user-data';
import { writeServicesPage } from '../tools/bench/pages';
import { temporaryFolder } from './stand-ins/temporary-folder';

/**
 * The kills are shared out among the browsers, so each of them does 30 / 5 = 6.
 */
const kills = 30;
const browsers = 5;
const folder = temporaryFolder();

/** Pages that have the app's services without its screens. */
async function start(name: string) {
  // `mkdirSync` throws if the folder is there already, so each call of `start` needs a name of its
  // own.
  const pages = join(folder, name);
  mkdirSync(pages);
  await writeServicesPage(pages);
  // Port 0 lets the system pick a free one, so several libraries can run at the same time.
  const library = await startLibrary({ port: 0, data: '.data/library', pages });
  const browser = await chromium.launch({ executablePath: findBrowser() });
  onTestFinished(async () => {
    await browser.close();
    await library.close();
  });
  const open = async (context: BrowserContext) => {
    const page = await context.newPage();
    await page.goto(`${library.url}/`);
    return page;
  };
  return { browser, open };
}

const read = (page: Page) => page.evaluate(async () => (await window.services.userData.jsonBackup()).text());

test.each<RestoreMode>(['merge', 'overwrite'])(
  'the web edition has all or nothing of a restore that ended with its page: %s',
  async (mode) => {
    const { browser, open } = await start(mode);
    let untouched = 0;

    // Each context has a storage of its own, so the five can run side by side without seeing each
    // other's data. They do make each other slower, which is why each one measures its own
    // duration.
    const inOneBrowser = async (first: number) => {
      const context = await browser.newContext();
      const page = await open(context);
      /** Brings in what another device has; gives the ms that it took, unless the page is gone before. */
      const restore = (page: Page) =>
        page.evaluate(async (mode) => {
          const { userData, material } = window.services;
          const start = performance.now();
          await userData.restoreJson(material(0, 200, 20), mode);
          return performance.now() - start;
        }, mode);
      const begin = (page: Page) =>
        page.evaluate(() => window.services.userData.restoreJson(window.services.material(1, 200, 20), 'overwrite'));

      // Two reference states are taken first, without any interruption: `before` is the starting
      // point, `after` the result of a whole restore. Every later reading is compared with these
      // as text.
      await begin(page);
      const before = await read(page);
      const duration = await restore(page);
      const after = await read(page);
      expect(after).not.toBe(before);
      let found = after;
      // The steps of five spread the kills evenly: the browser that begins with 2 does 2, 7, 12,
      // 17, 22 and 27.
      for (let kill = first; kill < kills; kill += browsers) {
        // An undone restore has left the starting point in place, so only a finished one needs a
        // reset.
        if (found !== before) await begin(page);
        // The `catch` is attached at once, as the reload makes the call fail. `undefined` then
        // means that the page never reported the end.
        const ended = restore(page).catch(() => undefined);
        // The waits run from nothing to almost one and a half times the measured duration. With
        // 200 ms, kill 10 comes after 100 ms, kill 20 after 200 ms and kill 29 after 290 ms.
        await page.waitForTimeout((duration * 1.5 * kill) / kills);
        await page.reload();
        const done = (await ended) !== undefined;
        found = await read(page);
        // Anything but `after` must be exactly `before`, and then the page can't have reported
        // success. The opposite isn't checked: a restore may be stored whole although its page
        // went before it could say so.
        if (found !== after) {
          expect(found).toBe(before);
          expect(done).toBe(false);
          untouched++;
        }
      }
      await context.close();
    };
    await Promise.all(Array.from({ length: browsers }, (_, i) => inOneBrowser(i)));
    expect(untouched).toBeGreaterThan(0);
  },
);

test('what another tab writes stays when the tab with the restore is closed', async () => {
  const { browser, open } = await start('tabs');
  const context = await browser.newContext();
  const other = await open(context);
  await other.evaluate(() => window.services.userData.restoreJson(window.services.material(0, 1500, 150), 'overwrite'));
  const before = JSON.parse(await read(other)) as UserDataBackup;
  let undone = 0;
  // Each round writes its bookmarks under a module number of its own, so they can be counted apart
  // from those of earlier rounds.
  for (let module = 900; module < 908; module++) {
    const restoring = await open(context);
    // Writes for about a second, one bookmark after the other, each at a new verse. The last verse
    // number is therefore also the count of bookmarks that must be found afterwards.
    const writing = other.evaluate(async (module) => {
      const end = performance.now() + 1000;
      let verseNumber = 0;
      while (performance.now() < end) {
        const place = { bookNumber: 1, chapterNumber: 1, verseNumber: ++verseNumber };
        await window.services.bookmarks.addBookmark('bible', module, place);
      }
      return verseNumber;
    }, module);
    const ended = restoring
      .evaluate(() => window.services.userData.restoreJson(window.services.material(1, 1500, 150), 'merge'))
      .catch(() => {});
    // The tab closes after 100 ms in the first round and after 800 ms in the last, to meet the
    // restore at different points.
    await restoring.waitForTimeout(100 * (module - 899));
    await restoring.close();
    await ended;
    const written = await writing;
    const next = await open(context);
    const { bookmarks, notes } = JSON.parse(await read(next)) as UserDataBackup;
    expect(bookmarks.bible.filter(({ moduleId }) => moduleId === module)).toHaveLength(written);
    // The notes tell whether the restore was undone, since the other tab itself changes the
    // bookmarks.
    if (JSON.stringify(notes) === JSON.stringify(before.notes)) undone++;
    await next.close();
  }
  expect(undone).toBeGreaterThan(0);
});
