/*
 * Tries OutputServer with real HTTP requests: what it serves, who may change the passage, and how
 * stopping differs from leaving. Plain objects stand in for the windows, as holders are compared
 * by identity only. The page comes from the built app, so a build has to exist.
 */
import { Agent, get } from 'node:http';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { OutputServer } from './output-server';

const pages = join(import.meta.dirname, '../dist/app/browser');
/**
 * Keeps its connections open between requests, so leaving must also cut those.
 */
const agent = new Agent({ keepAlive: true });

const answer = (port: number, path: string) =>
  new Promise<{ status?: number; body: string }>((resolve, reject) => {
    get({ port, path, agent }, (response) => {
      let body = '';
      response.on('data', (text) => (body += text));
      response.on('end', () => resolve({ status: response.statusCode, body }));
    }).on('error', reject);
  });
/**
 * The query is there to show that the path is compared without it.
 */
const shown = async (port: number) => (JSON.parse((await answer(port, '/check?x')).body) as { text: string }).text;

test('gives the network the page and the passage, nothing else', async () => {
  const page = {};
  // Port 0 lets the system pick a free one, which start returns.
  const output = new OutputServer(pages, 0);
  onTestFinished(() => output.leave(page));
  const port = await output.start(page, '');
  expect((await answer(port, '/')).body).toContain('id="output"');
  expect(JSON.parse((await answer(port, '/check')).body)).toEqual({ text: '' });
  output.show(page, '<h1>John 3</h1>');
  output.show({}, 'of another window');
  expect(await shown(port)).toBe('<h1>John 3</h1>');
  for (const path of ['/check/', '/index.html', '/main.js', '/../../package.json', '/%2e%2e/host']) {
    expect(await answer(port, path)).toEqual({ status: 404, body: '<strong>Not found</strong>' });
  }
  await expect(output.start({}, '')).rejects.toMatchObject({ code: 'OTHER_WINDOW' });
  await expect(new OutputServer(pages, port).start({}, '')).rejects.toMatchObject({ code: 'EADDRINUSE', port });
});

test('whoever follows sees that it was stopped, and keeps the passage when its window is only gone', async () => {
  const page = {};
  const output = new OutputServer(pages, 0);
  onTestFinished(() => output.leave(page));
  const port = await output.start(page, '<h1>John 3</h1>');
  expect(await shown(port)).toBe('<h1>John 3</h1>');
  output.stop(page);
  expect(await shown(port)).toBe('');
  // Starting again within the ten seconds cancels the pending end and finds the same server still
  // listening, hence the same port.
  expect(await output.start(page, 'again')).toBe(port);
  output.leave(page);
  await expect(shown(port)).rejects.toThrow();
});
