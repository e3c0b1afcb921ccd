import fastifyStatic from '@fastify/static';
import fastify from 'fastify';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { chromium, type Browser, type Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { findBrowser } from '../../host/app-window';
import type { GlobalPlayerService } from '../../src/services/player/global-player';
import { temporaryFolder } from '../stand-ins/temporary-folder';

declare const player: GlobalPlayerService;

/** Silence, as a WAV file with 8000 samples a second and 8 bits a sample. */
function recording(seconds: number): Buffer {
  const rate = 8000;
  const file = Buffer.alloc(44 + seconds * rate, 128);
  file.write('RIFF....WAVEfmt \x10\0\0\0\x01\0\x01\0........\x01\0\x08\0data', 'latin1');
  file.writeUInt32LE(36 + seconds * rate, 4);
  file.writeUInt32LE(rate, 24);
  file.writeUInt32LE(rate, 28);
  file.writeUInt32LE(seconds * rate, 40);
  return file;
}

const server = fastify({ forceCloseConnections: true });
let served: boolean;
let asked: string[];
let address: string;
let browser: Browser;
let page: Page;
let errors: Error[];

beforeAll(async () => {
  const recordings = temporaryFolder();
  writeFileSync(join(recordings, 'sermon'), recording(3600));
  writeFileSync(join(recordings, 'copy'), recording(3600));
  writeFileSync(join(recordings, 'call'), recording(2));
  server.addHook('onRequest', async ({ url }, reply) => {
    asked.push(url);
    if (!served && url.startsWith('/recordings/')) await reply.code(404).send();
  });
  await server.register(fastifyStatic, { root: join(import.meta.dirname, '../../dist/journeys/browser') });
  await server.register(fastifyStatic, { root: recordings, prefix: '/recordings/', decorateReply: false });
  address = await server.listen({ host: '127.0.0.1', port: 0 });
  browser = await chromium.launch({ executablePath: findBrowser() });
});
afterAll(async () => {
  await browser?.close();
  await server.close();
});

beforeEach(async () => {
  served = true;
  asked = [];
  errors = [];
  page = await browser.newPage({ viewport: { width: 1100, height: 800 } });
  page.setDefaultTimeout(5000);
  page.on('pageerror', (error) => errors.push(error));
  await page.goto(address);
  await openTab('Bible');
  await page.waitForFunction(() => 'player' in window);
});
afterEach(async () => {
  await page.close();
  expect(errors).toEqual([]);
});

const openTab = (name: string) => page.locator('left-menu').getByRole('button', { name }).click();
const bar = () => page.locator('global-player');
const button = (name: 'Play' | 'Pause') => bar().getByRole('button', { name });
const place = async () => {
  const [hours, minutes, seconds] = (await bar().locator('h2').innerText()).split(':').map(Number);
  return hours * 3600 + minutes * 60 + seconds;
};
async function playsOnFrom(seconds: number): Promise<void> {
  await expect.poll(place, { timeout: 5000 }).toBeGreaterThan(seconds);
  expect(await place()).toBeLessThan(seconds + 20);
}

const play = (name: string, location: number) =>
  page.evaluate(
    ([name, location]) => {
      const address = { sermonDatetime: '65-0101', sermonTranslationId: 1 };
      player.loadAudio('message', 1, address, '', `The <i>${name}</i>`, `recordings/${name}`, -1, location);
      player.audioPlay();
    },
    [name, location] as const,
  );

test('a recording plays on while the user goes elsewhere, until the bar in the menu pauses it', async () => {
  expect(await bar().innerText()).toBe('');
  await play('sermon', 1000);
  await bar().getByText('The sermon').waitFor();
  await openTab('Notes');
  await playsOnFrom(1000);
  await button('Pause').click();
  await button('Play').waitFor();
  const paused = await place();
  await page.waitForTimeout(1500);
  expect(await place()).toBe(paused);
  await button('Play').click();
  await playsOnFrom(paused);
  await page.evaluate(() => player.loadAudio());
  await expect.poll(() => bar().innerText()).toBe('');
});

test('a saved copy goes on, once the user wants it, where the online recording stopped', async () => {
  await play('sermon', 3000);
  await playsOnFrom(3000);
  await page.evaluate(() => {
    player.audioBeforeSourceChange();
    player.audioSource = 'recordings/copy';
    player.audioAfterSourceChange();
  });
  const stopped = await place();
  await button('Play').click();
  await playsOnFrom(stopped);
  expect(asked).toContain('/recordings/copy');
});

test('at its end a recording stops and can be played anew', async () => {
  await play('call', 0);
  await button('Pause').waitFor();
  await button('Play').click();
  await playsOnFrom(0);
});

test('a recording that can not be had says so, and the next try plays it from the same place', async () => {
  served = false;
  await play('sermon', 1000);
  await page.getByText('Action failed').waitFor();
  served = true;
  await button('Play').click();
  await playsOnFrom(1000);

  served = false;
  await page.evaluate(() => player.audioSeek(3000));
  await button('Play').waitFor();
  served = true;
  await button('Play').click();
  await playsOnFrom(3000);
});
