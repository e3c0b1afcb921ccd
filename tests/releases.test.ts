import { once } from 'node:events';
import { cpSync, rmSync } from 'node:fs';
import { createServer, request } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { Reader } from './stand-ins/reader';
import { temporaryFolder } from './stand-ins/temporary-folder';

const built = join(import.meta.dirname, '../dist');

/** A server that has other things as well, and hands on what lies below "/reader/". */
async function belowPath(library: string): Promise<string> {
  const server = createServer(({ url, method, headers }, response) => {
    const [, path] = /^\/reader(\/.*)/.exec(url!) ?? [];
    if (!path) return void response.writeHead(404).end();
    const passed = request(library + path, { method, headers }, (answer) => {
      response.writeHead(answer.statusCode!, answer.headers);
      answer.pipe(response);
    });
    passed.on('error', () => response.destroy()).end();
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  onTestFinished(() => {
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
  const fetched = () => page.evaluate(async () => Boolean((await navigator.serviceWorker.getRegistration())?.waiting));
  await page.waitForFunction(() => navigator.serviceWorker.controller, undefined, { timeout: 20_000 });

  await reader.openTab('Poems');
  await page.getByText("Grandmother's Recipe").waitFor();
  const texts = await page.evaluate(async () => Boolean(await caches.match('ext/readeronline/poems/1')));
  expect(texts).toBe(false);

  // The files of the other build have names of their own.
  rmSync(pages, { recursive: true });
  cpSync(join(built, 'journeys/browser'), pages, { recursive: true });
  await reader.openTab('Settings');
  await page.getByText('General').waitFor();
  await page.reload();
  await expect.poll(fetched, { timeout: 20_000 }).toBe(true);

  await reader.offline(true);
  await reader.restart();
  await reader.openTab('Bible');
  await reader.page.getByText('Open a text').waitFor();
  // The texts themselves need the network.
  expect(reader.errors.splice(0).filter((error) => !error.includes('DISCONNECTED'))).toEqual([]);
});
