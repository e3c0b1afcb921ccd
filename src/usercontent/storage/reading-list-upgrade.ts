import { categoryKeys } from '../../services/content-address';
import { categoryStorage } from '../../services/storage/categories';
import type { BatchItem, SqliteUpgrade } from '../../services/storage/sqlite';
import { distinctIds } from '../user-content-id';
import { localDateSql } from './days';
import { makeEntryTables } from './entries-sqlite';
import { setUpHistory } from './history-sqlite';
import { tableColumns } from './tables';

/**
 * Makes the tables of the reading list. Older versions kept the history in them too and told the entries apart by a
 * type: 0 in the reading list, 1 in the history.
 */
export async function setUpReadingList(db: SqliteUpgrade): Promise<void> {
  await makeEntryTables(db, 'read');
  const columns = (await tableColumns(db, ['read'])).get('read')!;
  if (!columns.has('type')) return;
  if (!columns.has('deleted')) await giveIds(db);
  const tables = ['read', ...categoryKeys.map((category) => `read_${category}`)];
  await db.batch([
    'DROP TABLE IF EXISTS read_backup',
    ...tables.map((table) => `ALTER TABLE ${table} RENAME TO ${table}_backup`),
  ]);
  await makeEntryTables(db, 'read');
  await setUpHistory(db);
  await db.batch([
    ...divided('read', 'COALESCE(type, 0) = 0', columns.has('deleted')),
    ...divided('history', 'COALESCE(type, 0) <> 0', columns.has('deleted')),
    // The places first: they refer to the entries.
    ...tables.reverse().map((table) => `DROP TABLE ${table}_backup`),
  ]);
}

/** The oldest version numbered the entries. Ids that no other device has take the place of the numbers. */
async function giveIds(db: SqliteUpgrade): Promise<void> {
  await db.batch(['ALTER TABLE read ADD COLUMN deleted DATETIME', 'ALTER TABLE read ADD COLUMN new_id TEXT']);
  const newId = distinctIds();
  const rows = await db.all('SELECT rowid AS row, timestamp FROM read');
  await db.batch(
    rows.map(({ row, timestamp }): BatchItem => [
      'UPDATE read SET deleted = 0, new_id = ? WHERE rowid = ?',
      [newId(timestamp * 1000), row],
    ]),
  );
}

function divided(list: 'read' | 'history', which: string, hasIds: boolean): string[] {
  const id = hasIds ? 'old.id' : 'old.new_id';
  const [dateColumn, date] = list === 'history' ? [', date', `, ${localDateSql()}`] : ['', ''];
  return [
    `INSERT INTO ${list} (id, timestamp, deleted${dateColumn})
     SELECT ${id}, timestamp, COALESCE(deleted, 0)${date} FROM read_backup AS old WHERE ${which}`,
    ...categoryKeys.map((category) => {
      const place = ['module', ...categoryStorage[category].columns.map(([name]) => name)].join(', ');
      return `INSERT INTO ${list}_${category} (id, ${place})
        SELECT ${id}, ${place} FROM read_${category}_backup AS place JOIN read_backup AS old ON old.id = place.id
        WHERE ${which} AND COALESCE(deleted, 0) = 0`;
    }),
  ];
}
