import { Agent, get } from 'node:http';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { OutputServer } from './output-server';

const pages = join(import.meta.dirname, '../dist/app/browser');
const agent = new Agent({ keepAlive: true });

const answer = (port: number, path: string) =>
  new Promise<{ status?: number; body: string }>((resolve, reject) => {
    get({ port, path, agent }, (response) => {
      let body = '';
      response.on('data', (text) => (body += text));
      response.on('end', () => resolve({ status: response.statusCode, body }));
    }).on('error', reject);
  });

test('gives the network the page and the passage, nothing else, and only while it is on', async () => {
  const page = {};
  const output = new OutputServer(pages, 0);
  onTestFinished(() => output.stop(page));
  const port = await output.start(page, '');
  expect((await answer(port, '/')).body).toContain('id="output"');
  expect(JSON.parse((await answer(port, '/check')).body)).toEqual({ text: '' });
  output.show(page, '<h1>John 3</h1>');
  output.show({}, 'of another window');
  expect(JSON.parse((await answer(port, '/check?x')).body)).toEqual({ text: '<h1>John 3</h1>' });
  for (const path of ['/check/', '/index.html', '/main.js', '/../../package.json', '/%2e%2e/host']) {
    expect(await answer(port, path)).toEqual({ status: 404, body: '<strong>Not found</strong>' });
  }

  const second = new OutputServer(pages, port);
  await expect(second.start(page, '')).rejects.toThrow('EADDRINUSE');
  await output.stop(page);
  await expect(answer(port, '/check')).rejects.toThrow();
  await second.start(page, '');
  await second.stop(page);
});
