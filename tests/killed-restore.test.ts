import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { chromium, type Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { findBrowser } from '../host/app-window';
import { startLibrary } from '../library/server';
import type { RestoreMode } from '../src/usercontent/backup/user-data';
import { writeServicesPage } from '../tools/bench/pages';
import { temporaryFolder } from './stand-ins/temporary-folder';

const kills = 30;
const browsers = 5;
const folder = temporaryFolder();

const read = (page: Page) => page.evaluate(async () => (await window.services.userData.jsonBackup()).text());

test.each<RestoreMode>(['merge', 'overwrite'])(
  'the web edition has all or nothing of a restore that ended with its page: %s',
  async (mode) => {
    const pages = join(folder, mode);
    mkdirSync(pages);
    await writeServicesPage(pages);
    const library = await startLibrary({ port: 0, data: '.data/library', pages });
    const browser = await chromium.launch({ executablePath: findBrowser() });
    let untouched = 0;

    const inOneBrowser = async (first: number) => {
      const context = await browser.newContext();
      const page = await context.newPage();
      await page.goto(`${library.url}/`);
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

      await begin(page);
      const before = await read(page);
      const duration = await restore(page);
      const after = await read(page);
      expect(after).not.toBe(before);
      let found = after;
      for (let kill = first; kill < kills; kill += browsers) {
        if (found !== before) await begin(page);
        const ended = restore(page).catch(() => undefined);
        await page.waitForTimeout((duration * 1.5 * kill) / kills);
        await page.reload();
        const done = (await ended) !== undefined;
        found = await read(page);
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
    await browser.close();
    await library.close();
  },
);
