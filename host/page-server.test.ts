/*
 * Starts a real host on a temporary folder and speaks to it over HTTP and WebSocket, to pin down
 * which requests are answered and which are refused. The pages and data are laid out once before
 * the tests, and most of them share that one host, taking its port and the run's secret path from
 * its address. The test of ports starts hosts of its own on a second data folder, because it has
 * to close them. Files stay from one test to the next, so the last one can check that the database
 * from the setup is still unchanged.
 */
import { once } from 'node:events';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { get, type IncomingMessage } from 'node:http';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { WebSocket } from 'ws';
import { connectPage } from '../tests/stand-ins/host-page';
import { temporaryFolder } from '../tests/stand-ins/temporary-folder';
import { DataFolder } from './data-folder';
import { startHost, type Host } from './host';

const root = temporaryFolder();
const folder = new DataFolder('android', join(root, 'data'));
const pages = join(root, 'pages');
let host: Host;
beforeAll(async () => {
  folder.make();
  mkdirSync(pages);
  mkdirSync(join(folder.root, 'media'));
  // Lies one step above the pages, so `../private.txt` names a file that exists: a server that
  // followed it would answer 200 and fail the test.
  writeFileSync(join(root, 'private.txt'), 'private');
  // The script's name fits the pattern of program files, with a hyphen and eight characters before
  // `.js`; otherwise the server would leave its `src` as it is.
  writeFileSync(join(pages, 'index.html'), '<head></head>the app<script src="main-ABCD1234.js"></script>');
  writeFileSync(join(pages, 'main-ABCD1234.js'), 'the program');
  writeFileSync(join(folder.own, 'values.json'), '{}');
  writeFileSync(folder.file('databases/user.db'), 'the database');
  writeFileSync(folder.file('media/recording 1'), '0123456789');
  host = await startHost({ setting: 'android', folder, pages });
});
afterAll(() => host.close());

/**
 * Takes `get` with a raw path, since `fetch` would resolve `../` before sending and the server
 * would never see it.
 */
async function ask(path: string, headers: Record<string, string> = {}) {
  const { port, hostname } = new URL(host.address);
  const [answer] = (await once(get({ port, host: hostname, path, headers }), 'response')) as [IncomingMessage];
  return { status: answer.statusCode, headers: answer.headers, body: await text(answer) };
}

test('nobody without the secret gets more than the program, and nobody anything from outside the app', async () => {
  const secret = new URL(host.address).pathname;
  expect((await ask(secret)).body).toContain('the app');
  expect((await ask(`${secret}files/databases/user.db`)).body).toBe('the database');

  expect((await ask(secret)).body).toContain('src="/program/main-ABCD1234.js"');
  expect((await ask('/program/main-ABCD1234.js')).body).toBe('the program');
  // A browser must not remember that a file was missing while the app was being updated.
  expect(await ask('/program/main-ABCD9999.js')).toMatchObject({
    status: 404,
    headers: { 'cache-control': 'no-store' },
  });

  // The right secret alone isn't enough: without its closing slash it no longer matches, and a
  // foreign Host is refused even with the right port, as is a foreign Origin.
  const strangers: [path: string, headers?: Record<string, string>][] = [
    ['/'],
    ['/index.html'],
    ['/program/'],
    ['/program/index.html'],
    ['/program/main-ABCD1234.js', { Origin: 'https://example.org' }],
    [secret.slice(0, -1)],
    [secret, { Host: `example.org:${new URL(host.address).port}` }],
    [secret, { Origin: 'https://example.org' }],
  ];
  for (const [path, headers] of strangers) expect(await ask(path, headers)).toMatchObject({ status: 404, body: '' });

  // Plain, with encoded dots, with an encoded slash, and with an encoded backslash, which
  // separates folders on Windows. Paths under `files/` are decoded by the server itself and the
  // others by `send`, so both routes get all four.
  const ways = ['../private.txt', '%2e%2e/private.txt', '..%2fprivate.txt', '..%5cprivate.txt'];
  const inside = [
    ...ways,
    ...ways.map((way) => `files/${way}`),
    'files/media/../../private.txt',
    'files/.host/values.json',
  ];
  // The exact status depends on which step refuses, so any error will do. The second argument
  // names the path when one gets through.
  for (const path of inside) expect((await ask(secret + path)).status, path).toBeGreaterThanOrEqual(400);
});

test("only the app's own page gets a socket", async () => {
  const address = host.address.replace('http', 'ws');
  const origin = new URL(host.address).origin;
  // A socket needs the exact origin, while a plain request may come without one, as those of `ask`
  // do. The last case has the right origin but lacks the secret.
  const cases: [address: string, origin: string | undefined, event: string][] = [
    [`${address}host`, origin, 'open'],
    [`${address}host`, 'https://example.org', 'error'],
    [`${address}host`, undefined, 'error'],
    [`${origin.replace('http', 'ws')}/host`, origin, 'error'],
  ];
  for (const [to, from, event] of cases) {
    const socket = new WebSocket(to, { origin: from });
    // `ws` reports a refused upgrade as `error`. The listeners stay on, because a later `error`
    // with nobody listening would throw.
    const outcome = await Promise.race(
      ['open', 'error'].map((name) => new Promise((resolve) => socket.on(name, () => resolve(name)))),
    );
    expect(outcome).toBe(event);
    socket.terminate();
  }
});

test('a recording can be played from its middle', async () => {
  // Both ends of a range count, so bytes 4 to 6 of the ten digits are `456`.
  const answer = await ask(`${new URL(host.address).pathname}files/media/recording%201`, { Range: 'bytes=4-6' });
  expect(answer).toMatchObject({ status: 206, body: '456', headers: { 'content-range': 'bytes 4-6/10' } });
});

test('every run has its own secret, and the port of the last one that showed the app and ended well', async () => {
  const data = new DataFolder('desktop', join(root, 'other'));
  data.make();
  const start = () => startHost({ setting: 'desktop', folder: data, pages });
  const first = await start();
  // A host stores its port on closing only if a page has opened its socket, so without this the
  // second run would find nothing to reuse.
  await connectPage(first.address);
  await first.close();
  const second = await start();
  expect(new URL(second.address).port).toBe(new URL(first.address).port);
  expect(second.address).not.toBe(first.address);
  await second.close();
  // No page connected to the second run, so it didn't store the port again, and the third must not
  // come back to it.
  const third = await start();
  expect(new URL(third.address).port).not.toBe(new URL(first.address).port);
  await third.close();
});

test('the page can put a file in the place of another, and nobody else can', async () => {
  const put = (address: string, headers: Record<string, string> = {}) =>
    fetch(address, { method: 'PUT', body: 'restored', headers }).then(({ status }) => status);
  expect(await put(`${host.address}files/databases/restore.db`)).toBe(204);
  expect(readFileSync(folder.file('databases/restore.db'), 'utf8')).toBe('restored');
  // Inside the secret but not under `files/`, so the method is refused. The 404 after it arises
  // before any writing, when the data folder rejects the name.
  expect(await put(`${host.address}main-ABCD1234.js`)).toBe(405);
  expect(await put(`${host.address}files/.host/values.json`)).toBe(404);
  expect(await put(`${new URL(host.address).origin}/x/files/databases/user.db`)).toBe(404);
  expect(await put(`${host.address}files/databases/user.db`, { Origin: 'https://example.org' })).toBe(404);
  expect(readFileSync(folder.file('databases/user.db'), 'utf8')).toBe('the database');
});
