/*
 * Checks what a browser gets from the host in the `android` setting: a database, a media file and
 * stored values, all through `window.machine`. The first visit leaves a transaction open, moves
 * within a recording and sets a value; then the page is reloaded at once. The second visit must be
 * able to write to the same database and must find the value. Any message in the browser's console
 * makes the test fail.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from './stand-ins/temporary-folder';
import { DataFolder } from '../host/data-folder';
import { startHost } from '../host/host';
import { buildMachinePage, openMachinePage } from './stand-ins/machine-page';

const root = temporaryFolder();

/** A second of silence. */
function recording(): Buffer {
  const rate = 8000; // bytes a second, one for each sample
  // The dots hold the place of the fields that are written below, at offsets counted from 0. The
  // header has 44 bytes in all.
  const header = Buffer.from('RIFF....WAVEfmt ....................data....', 'latin1');
  // This size leaves out the first eight bytes of the file: 44 + 8000 - 8 = 8036.
  header.writeUInt32LE(36 + rate, 4);
  header.writeUInt32LE(16, 16);
  header.writeUInt16LE(1, 20);
  header.writeUInt16LE(1, 22);
  header.writeUInt32LE(rate, 24);
  header.writeUInt32LE(rate, 28);
  header.writeUInt16LE(1, 32);
  header.writeUInt16LE(8, 34);
  header.writeUInt32LE(rate, 40);
  // Samples of eight bits have no sign, so 128 is the middle and means silence.
  return Buffer.concat([header, Buffer.alloc(rate, 128)]);
}

test('a browser gets all it needs, and a reload finds what was set just before and no locked database', async () => {
  const folder = new DataFolder('android', join(root, 'data'));
  folder.make();
  mkdirSync(join(folder.root, 'media'));
  writeFileSync(folder.file('media/en'), recording());
  await buildMachinePage(root);
  const host = await startHost({ setting: 'android', folder, pages: root });
  const { browser, page } = await openMachinePage(host.address);
  const complaints: string[] = [];
  page.on('console', (message) => complaints.push(message.text()));

  await page.evaluate(async () => {
    const { databases, files, values } = window.machine;
    const db = await databases.open('user.db');
    // The table is created before the transaction begins and so remains. The first row is never
    // committed, and the transaction still holds the write lock when the page goes.
    await db.run([
      ['CREATE TABLE notes (title)', []],
      ['BEGIN IMMEDIATE', []],
      ['INSERT INTO notes VALUES (1)', []],
    ]);
    const audio = new Audio(files.address('media/en'));
    audio.currentTime = 0.5;
    await new Promise((resolve, reject) => Object.assign(audio, { onseeked: resolve, onerror: reject }));
    // Nothing waits for this value to be stored, and the reload follows directly.
    values.set('settings', 'new');
  });
  await page.reload();
  const found = await page.evaluate(async () => {
    const { databases, values } = window.machine;
    const db = await databases.open('user.db');
    // This write would fail if the transaction of the page before still held its lock. That one
    // must also have been rolled back, so that only row 2 is found.
    await db.run([['INSERT INTO notes VALUES (2)', []]]);
    return [values.get('settings'), await db.all('SELECT title FROM notes', [])];
  });
  expect(found).toEqual(['new', [{ title: 2 }]]);
  expect(complaints).toEqual([]);
  await browser.close();
  await host.close();
});
