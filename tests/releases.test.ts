/*
 * Checks how the service worker of the web edition takes over a new release, serves the app
 * without a network, and gets over foreign pages put in its way. The tests look at registrations
 * and caches from within the page; two of them also serve a copy of a build and swap it for
 * another while the app runs. A small proxy can stand between browser and library and answer by
 * itself through a shared variable, which is reset before each test so that none inherits the
 * answers of another.
 */
import { once } from 'node:events';
import { cpSync, rmSync } from 'node:fs';
import { createServer, request, type IncomingHttpHeaders } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { Reader } from './stand-ins/reader';
import { temporaryFolder } from './stand-ins/temporary-folder';

const built = join(import.meta.dirname, '../dist');

/** What a server that stands before the library answers itself. */
let ownAnswer: (path: string, headers: IncomingHttpHeaders) => string | undefined;
beforeEach(() => (ownAnswer = () => undefined));

/** It has other things as well, and hands on what lies below "/reader/". */
async function belowPath(library: string): Promise<string> {
  const server = createServer(({ url, method, headers }, response) => {
    // "/reader/flags/a" gives the path "/flags/a"; "/reader" without a slash behind it gives none
    // and ends as a 404.
    const [, path] = /^\/reader(\/.*)/.exec(url!) ?? [];
    if (!path) return void response.writeHead(404).end();
    const own = ownAnswer(path, headers);
    // Without an answer of its own the proxy hands the request on, with the same method and
    // headers but no body.
    if (own) return void response.writeHead(200, { 'content-type': 'text/html' }).end(own);
    const passed = request(library + path, { method, headers }, (answer) => {
      response.writeHead(answer.statusCode!, answer.headers);
      answer.pipe(response);
    });
    // When the library can't be reached the browser gets a broken connection instead of waiting
    // for an answer that won't come.
    passed.on('error', () => response.destroy()).end();
  });
  // Port 0 lets the system choose a free one, which is known only once the server listens.
  await once(server.listen(0, '127.0.0.1'), 'listening');
  onTestFinished(() => {
    // Closing the server only stops new connections; those still in use would keep it alive.
    server.closeAllConnections();
    server.close();
  });
  return `http://localhost:${(server.address() as AddressInfo).port}/reader/`;
}

test('a new release reaches the readers of a server without a gap, also below a path', async () => {
  const pages = temporaryFolder();
  cpSync(join(built, 'app/browser'), pages, { recursive: true });
  const reader = await Reader.start('web', { pages, before: belowPath });
  const { page } = reader;
  // A worker is "waiting" when it is installed but an older one still controls the open windows.
  const fetched = () => page.evaluate(async () => Boolean((await navigator.serviceWorker.getRegistration())?.waiting));
  await page.waitForFunction(() => navigator.serviceWorker.controller);

  await reader.openTab('Poems');
  await page.getByText("Grandmother's Recipe").waitFor();
  // The poems have been on the screen, yet their texts must not be in any cache: caches.match
  // looks through all of them.
  const texts = await page.evaluate(async () => Boolean(await caches.match('ext/readeronline/poems/1')));
  expect(texts).toBe(false);

  // The files of the other build have names of their own.
  rmSync(pages, { recursive: true });
  cpSync(join(built, 'journeys/browser'), pages, { recursive: true });
  await reader.openTab('Settings');
  await page.getByText('General').waitFor();
  await page.reload();
  await expect.poll(fetched).toBe(true);
  // Until its last window is closed the old one goes on, however often it is loaded anew.
  const release = () => reader.page.evaluate(() => document.documentElement.dataset.release);
  const old = await release();
  for (let time = 0; time < 3; time++) {
    await page.reload();
    await reader.openTab('Songs');
  }
  expect(await release()).toBe(old);

  // With the network gone, the new release can start only from what was stored before.
  await reader.offline(true);
  await expect.poll(() => reader.restart().then(release)).not.toBe(old);
  await reader.openTab('Bible');
  await reader.page.getByText('Open a text').waitFor();
  // The texts themselves need the network.
  expect(reader.errors.splice(0).filter((error) => !error.includes('DISCONNECTED'))).toEqual([]);
});

test.each([
  ['the start page', (path: string) => path === '/'],
  ['a file', (path: string) => path.includes('flag-lt')],
])("a server's own page is never kept in place of %s", async (_file, isAway) => {
  let answered = 0;
  ownAnswer = (path, headers) =>
    isAway(path) && headers['sec-fetch-dest'] === 'empty' && ++answered ? '<h1>Back in a minute</h1>' : undefined;
  const reader = await Reader.start('web', { before: belowPath });
  const { page } = reader;
  reader.expectTrouble();
  const kept = () => page.evaluate(async () => Boolean((await navigator.serviceWorker.getRegistration())?.active));
  await expect.poll(() => answered).toBeGreaterThan(0);
  // The browser drops a registration whose first worker fails to install, so the list becomes
  // empty.
  await expect.poll(() => page.evaluate(() => navigator.serviceWorker.getRegistrations())).toEqual([]);

  ownAnswer = () => undefined;
  await page.reload();
  await expect.poll(kept).toBe(true);
  await reader.offline(true);
  // This start without a network shows that the second attempt stored the app itself and not the
  // foreign page.
  await page.reload();
  await reader.openTab('Settings');
  await page.getByText('General').waitFor();
});

test("a proxy's page that an older release has kept goes with the next one", async () => {
  const pages = temporaryFolder();
  cpSync(join(built, 'app/browser'), pages, { recursive: true });
  const reader = await Reader.start('web', { pages });
  const { page } = reader;
  reader.expectTrouble();
  await page.waitForFunction(() => navigator.serviceWorker.controller);
  await page.evaluate(async () => {
    const [name] = await caches.keys();
    const spoiled = new Response('<h1>Back in a minute</h1>', { headers: { 'content-type': 'text/html' } });
    await (await caches.open(name)).put('./', spoiled);
  });
  // Seeing the foreign page here proves that the start page comes from the cache; without that the
  // rest would test nothing.
  await page.reload();
  await page.getByText('Back in a minute').waitFor();

  rmSync(pages, { recursive: true });
  cpSync(join(built, 'journeys/browser'), pages, { recursive: true });
  const start = async () => {
    await page.reload();
    return page.locator('app-root').count();
  };
  // Each try is a reload, at which the browser looks for a new worker. The two seconds between
  // them leave it time to install and take over.
  await expect.poll(start, { interval: 2000 }).toBe(1);
});
