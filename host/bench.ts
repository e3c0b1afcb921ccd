/*
 * Compares what a page waits for one database row with the time the same statement takes directly
 * in Node. Both sides read the same `bench.db` in a temporary folder, which a host serves to a
 * real browser, and both use the same timing function.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { SqliteConnection } from '../src/platform/databases';
import { DataFolder } from './data-folder';
import { startHost } from './host';
import { buildMachinePage, openMachinePage } from './machine-page';
import { NodeSqlite } from './node-sqlite';

export interface Measurement {
  name: string;
  /** Both in ms. */
  floor: number;
  value: number;
}

/** What a page waits for a row, beside the bare statement. */
export async function measureHost(): Promise<Measurement[]> {
  const temporary = await mkdtemp(join(tmpdir(), 'reader-bench-'));
  const folder = new DataFolder('desktop', join(temporary, 'data'));
  folder.make();
  await buildMachinePage(temporary);
  const host = await startHost({ setting: 'desktop', folder, pages: temporary });
  const { browser, page } = await openMachinePage(host.address);
  try {
    const db = new NodeSqlite(folder.database('bench.db'));
    await db.run([
      ['CREATE TABLE verses (id INTEGER PRIMARY KEY, text TEXT)', []],
      ["INSERT INTO verses VALUES (1, 'In the beginning')", []],
    ]);
    const floor = await timePerRow(db);
    // The template puts the source text of `timePerRow` into the page's script. The function may
    // therefore use only its parameter and globals that Node and browsers share; an import or a
    // constant of this module would be undefined there.
    const value = await page.evaluate<number>(`machine.databases.open('bench.db').then(${timePerRow})`);
    return [{ name: 'A row in a page', floor, value }];
  } finally {
    await browser.close();
    await host.close();
    await rm(temporary, { recursive: true });
  }
}

/** In ms, the middle of many rounds. Runs in Node and, sent as text, in the page. */
async function timePerRow(db: SqliteConnection): Promise<number> {
  const rounds: number[] = [];
  for (let round = 0; round < 40; round++) {
    const start = performance.now();
    for (let time = 0; time < 50; time++) await db.all('SELECT id, text FROM verses WHERE id = ?', [1]);
    rounds.push((performance.now() - start) / 50);
  }
  // Index 20 of 40 sorted averages is the upper of the two middle ones, so a few slow rounds don't
  // shift the result.
  return rounds.sort((a, b) => a - b)[20];
}
