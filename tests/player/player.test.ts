import fastifyStatic from '@fastify/static';
import fastify from 'fastify';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import type { GlobalPlayerService } from '../../src/services/player/global-player';
import { Reader } from '../stand-ins/reader';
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

const recordings = fastify({ forceCloseConnections: true });
let served = true;
const asked: string[] = [];
let address: string;
let reader: Reader;

beforeAll(async () => {
  const root = temporaryFolder();
  for (const name of ['sermon', 'copy']) writeFileSync(join(root, name), recording(3600));
  writeFileSync(join(root, 'call'), recording(2));
  recordings.addHook('onRequest', async ({ url }, reply) => {
    asked.push(url);
    if (!served) await reply.code(404).send();
  });
  await recordings.register(fastifyStatic, { root });
  address = await recordings.listen({ host: '127.0.0.1', port: 0 });
});
afterAll(() => recordings.close());
beforeEach(async () => {
  reader = await Reader.start('web', { ownScreens: true });
  await reader.openTab('Bible');
  await reader.page.waitForFunction(() => 'player' in window);
});

const bar = () => reader.page.locator('global-player');
const button = (name: 'Play' | 'Pause') => bar().getByRole('button', { name });
const place = async () => {
  const [hours, minutes, seconds] = (await bar().locator('h2').innerText()).split(':').map(Number);
  return hours * 3600 + minutes * 60 + seconds;
};
async function playsOnFrom(seconds: number): Promise<void> {
  await expect.poll(place).toBeGreaterThan(seconds);
  expect(await place()).toBeLessThan(seconds + 20);
}

const play = (name: string, location: number) =>
  reader.page.evaluate(
    ([name, location, source]) => {
      const unit = { sermonDatetime: '65-0101', sermonTranslationId: 1 };
      player.loadAudio('message', 1, unit, '', `The <i>${name}</i>`, source, -1, location);
      player.audioPlay();
    },
    [name, location, `${address}/${name}`] as const,
  );

test('a recording plays on while the user goes elsewhere, until the bar in the menu pauses it', async () => {
  await play('sermon', 1000);
  await bar().getByText('The sermon').waitFor();
  await reader.openTab('Notes');
  await playsOnFrom(1000);
  await button('Pause').click();
  await button('Play').waitFor();
  const paused = await place();
  await reader.page.waitForTimeout(1500);
  expect(await place()).toBe(paused);
  await button('Play').click();
  await playsOnFrom(paused);
  await reader.page.evaluate(() => player.loadAudio());
  await expect.poll(() => bar().innerText()).toBe('');
});

test('a saved copy goes on, once the user wants it, where the online recording stopped', async () => {
  await play('sermon', 3000);
  await playsOnFrom(3000);
  await reader.page.evaluate((copy) => {
    player.audioBeforeSourceChange();
    player.audioSource = copy;
    player.audioAfterSourceChange();
  }, `${address}/copy`);
  const stopped = await place();
  await button('Play').click();
  await playsOnFrom(stopped);
  expect(asked).toContain('/copy');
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
  await reader.page.getByText('Action failed').waitFor();
  served = true;
  await button('Play').click();
  await playsOnFrom(1000);

  served = false;
  await reader.page.evaluate(() => player.audioSeek(3000));
  await button('Play').waitFor();
  served = true;
  await button('Play').click();
  await playsOnFrom(3000);
  expect(reader.errors.splice(0).join()).toContain('can not be played');
});
