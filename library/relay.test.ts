import { once } from 'node:events';
import { connect } from 'node:net';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { WebSocket } from 'ws';
import { relayToken } from '../src/services/presenter/relay';
import { type Library, startLibrary } from './server';

const folder = join(import.meta.dirname, '..');
let library: Library;
let host: string;
beforeAll(async () => {
  library = await startLibrary({
    port: 0,
    data: join(folder, '.data/library'),
    pages: join(folder, 'dist/app/browser'),
  });
  host = new URL(library.url).host;
});
afterAll(() => library.close());

async function present(time: string): Promise<{ socket: WebSocket; id: string }> {
  const socket = new WebSocket(`ws://${host}/readerserver/host?time=${time}&access_token=${await relayToken(time)}`);
  const [id] = (await once(socket, 'message')) as [Buffer];
  return { socket, id: id.toString() };
}

/** What somebody sees who opens the page now. */
async function shown(id: string): Promise<string> {
  const answer = await fetch(`http://${host}/readerserver/${id}/events`);
  expect(answer.headers.get('x-accel-buffering')).toBe('no');
  const reader = answer.body!.getReader();
  let text = '';
  while (!text.includes('data: ')) text += new TextDecoder().decode((await reader.read()).value);
  await reader.cancel();
  return JSON.parse(/data: (.*)/.exec(text)![1]);
}

test('no request ends the server for the others', async () => {
  const { port, hostname } = new URL(library.url);
  for (const asked of ['//', 'http://[', '/readerserver/host?time=%', '*']) {
    const socket = connect(Number(port), hostname);
    socket.end(`GET ${asked} HTTP/1.1\r\nHost: x\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n\r\n`);
    const [answer] = (await once(socket, 'data')) as [Buffer];
    expect(answer.toString(), asked).toMatch(/^HTTP\/1\.1 40\d/);
  }
  expect((await fetch(`http://${host}/readerserver/nobody`)).status).toBe(404);
});

test('of one presentation only the newest connection is heard', async () => {
  const old = await present('1');
  const ended = once(old.socket, 'close');
  const { socket, id } = await present('1');
  expect(id).toBe(old.id);
  socket.send('new');
  old.socket.send('stuck on the way');
  await ended;
  await expect.poll(() => shown(id)).toBe('new');
  expect(await shown(id)).toBe('new');
  socket.close();
});

test('strangers fill the relay only so far: who has left makes way, who presents stays', async () => {
  const speaker = await present('speaker');
  speaker.socket.send('still here');
  const ids: string[] = [];
  for (let stranger = 0; stranger < 201; stranger++) {
    const { socket, id } = await present(`stranger ${stranger}`);
    ids.push(id);
    socket.close();
    await once(socket, 'close');
  }
  const status = async (id: string) => (await fetch(`http://${host}/readerserver/${id}`)).status;
  expect([await status(ids[0]), await status(ids.at(-1)!)]).toEqual([404, 200]);
  expect(await shown(speaker.id)).toBe('still here');
  speaker.socket.close();
});

test('a presenter who takes no answers is put out before they fill the memory', async () => {
  const { socket } = await present('silent');
  socket.pause();
  for (let texts = 0; texts < 2_000_000 && socket.readyState === WebSocket.OPEN; texts += 5000) {
    for (let text = 0; text < 5000; text++) socket.send('x');
    await new Promise(setImmediate);
  }
  expect(socket.readyState).not.toBe(WebSocket.OPEN);
});

test('a presenter who sends a text in crumbs is put out before they fill the memory', async () => {
  const { socket } = await present('crumbs');
  const ended = once(socket, 'close');
  for (let crumb = 0; crumb < 5000; crumb++) socket.send('x', { fin: false });
  await ended;
});

test('a viewer who takes no texts is put out before they fill the memory', async () => {
  const { socket, id } = await present('unread');
  const { port, hostname } = new URL(library.url);
  const viewer = connect(Number(port), hostname).on('error', () => undefined);
  const ended = new Promise((resolve) => viewer.on('close', resolve));
  viewer.write(`GET /readerserver/${id}/events HTTP/1.1\r\nHost: x\r\n\r\n`);
  await once(viewer, 'readable');
  for (let text = 0; text < 40; text++) {
    socket.send(String(text).padEnd(500_000));
    await once(socket, 'message');
  }
  viewer.resume();
  await ended;
  socket.close();
});
