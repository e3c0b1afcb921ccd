/*
 * Tests downloads against a small local server whose paths each play one kind of answer. Most
 * tests call the download function directly; the last one goes through a page connected to a host,
 * to cover the mapping of paths and the clean-up when the page leaves.
 */
import { once } from 'node:events';
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { createServer, type RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { connectPage } from '../tests/stand-ins/host-page';
import { temporaryFolder } from '../tests/stand-ins/temporary-folder';
import { DataFolder } from './data-folder';
import { downloadFileDesktop } from './download';
import { startHost } from './host';

/**
 * The order counts: the first three answers succeed and are named in the test below, while the
 * failing test takes everything after them with `slice(3)`. `base` is read only when a request
 * comes in, so it can be declared further down.
 */
const answers: Record<string, RequestListener> = {
  '/file': (_, response) => response.writeHead(200, { 'Content-Length': 10 }).end('0123456789'),
  '/without-length': (_, response) => response.writeHead(200).end('0123456789'),
  '/moved': (_, response) => response.writeHead(302, { Location: `${base}/file` }).end('moved'),
  '/login': (_, response) => response.writeHead(200).end('\n<!DOCTYPE html><form>'),
  '/missing': (_, response) => response.writeHead(404).end('a page of error'),
  '/moved-nowhere': (_, response) => response.writeHead(302).end('a page of error'),
  '/moved-relative': (_, response) => response.writeHead(302, { Location: '/file' }).end(),
  '/moved-to-file': (_, response) => response.writeHead(302, { Location: 'file:///etc/hostname' }).end(),
  '/round': (_, response) => response.writeHead(302, { Location: `${base}/round` }).end(),
  '/broken': (_, response) => {
    // Announces ten bytes and sends five before the connection breaks, so the download has to
    // notice the missing rest.
    response.writeHead(200, { 'Content-Length': 10 }).write('01234');
    setTimeout(() => response.destroy(), 20);
  },
};
/**
 * Sends one byte and never ends. Paths that `answers` doesn't know, such as `/endless`, get this.
 */
const endless: RequestListener = (_, response) => void response.writeHead(200).write('0');
const server = createServer((request, response) => (answers[request.url!] ?? endless)(request, response));
// Port 0 lets the system choose, so the address is known only once the server listens.
await once(server.listen(0, '127.0.0.1'), 'listening');
const base = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
afterAll(() => server.close());
const folder = temporaryFolder();

test.each([
  ['/file', 10],
  ['/without-length', undefined],
  ['/moved', 10],
])('%s becomes a file, with its progress', async (path, total) => {
  // These folders don't exist yet; the download has to make them.
  const target = join(folder, 'media', path, 'en');
  const notices: unknown[] = [];
  await downloadFileDesktop(base + path, target, (...notice) => notices.push(notice));
  expect(readFileSync(target, 'utf8')).toBe('0123456789');
  expect(notices).toEqual([[10, total, 10]]);
});

test.each(Object.keys(answers).slice(3))('%s fails and leaves the old file alone', async (path) => {
  const old = join(folder, 'old');
  writeFileSync(old, 'old');
  await expect(downloadFileDesktop(base + path, old)).rejects.toThrow();
  expect(readFileSync(old, 'utf8')).toBe('old');
  // Also shows that no `old.reader-part` is left beside the old file.
  expect(readdirSync(folder).filter((name) => name.startsWith('old'))).toEqual(['old']);
});

// The first download holds the place and the other two wait for it. After the abort the second
// starts its own, and the third waits again and takes over that result.
test('a file that two windows want arrives in both, also when the first one leaves', async () => {
  const target = join(folder, 'shared');
  const left = new AbortController();
  const first = downloadFileDesktop(`${base}/endless`, target, undefined, left.signal);
  const second = downloadFileDesktop(`${base}/file`, target);
  const third = downloadFileDesktop(`${base}/file`, target);
  left.abort();
  await expect(first).rejects.toThrow();
  await Promise.all([second, third]);
  expect(readFileSync(target, 'utf8')).toBe('0123456789');
});

test('a page gets its files, and takes its downloads along when it leaves', async () => {
  // With `ios` the databases lie in a folder of their own, so the move below from `databases/` to
  // `media/` really crosses folders.
  const data = new DataFolder('ios', join(folder, 'data'));
  data.make();
  const host = await startHost({ setting: 'ios', folder: data, pages: folder });
  const { files, databases, close } = await connectPage(host.address);
  await (await databases.open('user.db')).run([['CREATE TABLE t (n)', []]]);
  expect(await files.isDatabase('databases/user.db')).toBe(true);
  const notices: unknown[] = [];
  await files.download(`${base}/without-length`, 'databases/bible1.db', (...notice) => notices.push(notice));
  expect(notices).toEqual([[10, undefined, 10]]);
  expect(await files.isDatabase('databases/bible1.db')).toBe(false);
  await files.move('databases/bible1.db', 'media/poems/1');
  expect([await files.exists('databases/bible1.db'), await files.exists('media/poems/1')]).toEqual([false, true]);
  await files.remove('media');
  // Removing what is already gone must succeed too.
  await files.remove('media');
  expect(await files.exists('media/poems/1')).toBe(false);

  const endless = files.download(`${base}/endless`, 'media/long');
  // The rejection may come while `close` is still awaited, before the expectation below listens
  // for it; this handler keeps it from counting as unhandled.
  endless.catch(() => undefined);
  await expect.poll(() => readdirSync(join(data.root, 'media'))).toEqual(['long.reader-part']);
  await close();
  await expect(endless).rejects.toThrow('lost');
  await expect.poll(() => readdirSync(join(data.root, 'media'))).toEqual([]);
  await host.close();
});
