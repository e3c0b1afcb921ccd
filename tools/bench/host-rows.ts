/*
 * Times a row read through NodeSqlite in this process and through the page's own databases on
 * bench.db, and returns both as one figure with the direct read as its floor.
 */
import { join } from 'node:path';
import { NodeSqlite } from '../../host/node-sqlite';
import { more, type Figure } from './figure';
import { timePerRow } from './in-page/work-times';
import { withServices } from './services-page';

/** What a page waits for a row, beside the bare statement. */
export async function measureHost(): Promise<Figure[]> {
  return withServices('desktop', async (page, folder) => {
    const db = new NodeSqlite(join(folder, 'bench.db'));
    await db.run([
      ['CREATE TABLE verses (id INTEGER PRIMARY KEY, text TEXT)', []],
      ["INSERT INTO verses VALUES (1, 'In the beginning')", []],
    ]);
    const floor = await timePerRow(db);
    // Closed first, so that no second connection is open while the page reads.
    await db.close();
    const ours = await page.evaluate(async () =>
      window.services.timePerRow(await window.services.databases.open('bench.db')),
    );
    return [{ what: 'A row of a database in the page', floor, ours, aim: more(1) }];
  });
}
