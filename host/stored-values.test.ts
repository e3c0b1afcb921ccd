/*
 * Checks what the values file does when reading or writing fails, opening it again each time to
 * see what really reached the disk.
 */
import { mkdirSync, readFileSync, rmdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../tests/stand-ins/temporary-folder';
import { StoredValuesFile } from './stored-values';

const folder = temporaryFolder();
const reports: string[] = [];
const open = (name: string) => new StoredValuesFile(join(folder, name), (text) => reports.push(text));

test('an unreadable file is kept aside, said once, and the app starts with its defaults', async () => {
  writeFileSync(join(folder, 'damaged.json'), '{"settings":"{');
  const values = open('damaged.json');
  expect(values.all()).toEqual({});
  // Writes a new file under the old name, which must not touch the copy kept aside.
  await values.set('settings', '{}');
  expect(open('damaged.json').all()).toEqual({ settings: '{}' });
  expect(readFileSync(join(folder, 'damaged.json.unreadable'), 'utf8')).toBe('{"settings":"{');
  expect(reports).toHaveLength(1);
});

test('a value that could not be written is reported, and goes with the next one', async () => {
  const values = open('full.json');
  await values.set('first', '1');
  // A folder with the name of the temporary file makes opening that file fail, so the write breaks
  // off before the rename.
  mkdirSync(join(folder, 'full.json.new'));
  await expect(values.set('second', '2')).rejects.toThrow();
  rmdirSync(join(folder, 'full.json.new'));
  // Both changes share one write, which also carries `second`, still in memory from the failure.
  await Promise.all([values.set('first', null), values.set('third', '3')]);
  expect(open('full.json').all()).toEqual({ second: '2', third: '3' });
});
