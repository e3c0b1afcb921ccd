/*
 * Brings the tables of both lists to their present layout, from nothing or from an older state.
 * isSetUp judges by tables and columns whether there is anything to do. setUp creates what is
 * missing, adds the date to the history and, where the reading list still has a type, lets divide
 * copy its rows into the two lists. Creating leaves existing tables alone, so setUp can begin with
 * it in every case.
 */
import { categoryKeys } from '../../services/content-address';
import { categoryStorage } from '../../services/storage/categories';
import type { BatchItem, Layout, SqliteUpgrade } from '../../services/storage/sqlite';
import { distinctIds } from '../user-content-id';
import { localDateSql } from './days';
import type { EntryList } from './entries';
import type { TableForm } from './user-storage';

const entryLists: readonly EntryList[] = ['read', 'history'];

/**
 * Makes the tables of the reading list and of the history. Older versions kept both in those of the reading list and
 * told the entries apart by a type: 0 in the reading list, 1 in the history.
 */
export const entryTables: TableForm = { isSetUp, setUp };

function isSetUp(layout: Layout): boolean {
  const tables = entryLists.flatMap((list) => [list, ...categoryKeys.map((category) => `${list}_${category}`)]);
  // The order counts: columns can be asked only of tables that are known to exist.
  return (
    tables.every((table) => layout.has(table)) &&
    layout.get('history')!.includes('date') &&
    !layout.get('read')!.includes('type')
  );
}

async function setUp(db: SqliteUpgrade): Promise<void> {
  for (const list of entryLists) await makeTables(db, list);
  // Read after the tables are made, so that both lists are sure to be in it. A history created
  // just now has its date already and skips the change below.
  const layout = await db.layout();
  if (!layout.get('history')!.includes('date')) {
    await db.batch(['ALTER TABLE history ADD COLUMN date DATE', `UPDATE history SET date = ${localDateSql()}`]);
  }
  const read = layout.get('read')!;
  // The deleted column tells whether the entries have lasting ids; without it, divide must make
  // them first.
  if (read.includes('type')) await divide(db, read.includes('deleted'));
}

async function makeTables(db: SqliteUpgrade, list: EntryList): Promise<void> {
  const date = list === 'history' ? ', date DATE' : '';
  await db.batch([
    `CREATE TABLE IF NOT EXISTS ${list} (id TEXT PRIMARY KEY, timestamp INTEGER, deleted DATETIME${date})`,
    ...categoryKeys.map((category) => {
      const place = categoryStorage[category].columns.map((column) => column.join(' ')).join(', ');
      return `CREATE TABLE IF NOT EXISTS ${list}_${category}
        (id TEXT, module INTEGER, ${place}, FOREIGN KEY (id) REFERENCES ${list} (id))`;
    }),
  ]);
}

async function divide(db: SqliteUpgrade, hasIds: boolean): Promise<void> {
  if (!hasIds) await giveIds(db);
  const tables = ['read', ...categoryKeys.map((category) => `read_${category}`)];
  // The old tables step aside under other names, so that new ones can be made under the old names
  // and filled from them.
  await db.batch([
    'DROP TABLE IF EXISTS read_backup',
    ...tables.map((table) => `ALTER TABLE ${table} RENAME TO ${table}_backup`),
  ]);
  await makeTables(db, 'read');
  // A missing type counts as 0 and goes to the reading list. The two conditions exclude each other
  // and leave no row out, so each entry is copied once.
  await db.batch([
    ...moving('read', 'COALESCE(type, 0) = 0', hasIds),
    ...moving('history', 'COALESCE(type, 0) <> 0', hasIds),
    // The places first: they refer to the entries.
    ...tables.reverse().map((table) => `DROP TABLE ${table}_backup`),
  ]);
}

/** The oldest version numbered the entries. Ids that no other device has take the place of the numbers. */
async function giveIds(db: SqliteUpgrade): Promise<void> {
  await db.batch(['ALTER TABLE read ADD COLUMN deleted DATETIME', 'ALTER TABLE read ADD COLUMN new_id TEXT']);
  const newId = distinctIds();
  const rows = await db.all('SELECT rowid AS row, timestamp FROM read');
  // Times are stored in seconds but handed to newId in milliseconds: 1.5 becomes 1500.
  await db.batch(
    rows.map(({ row, timestamp }): BatchItem => [
      'UPDATE read SET deleted = 0, new_id = ? WHERE rowid = ?',
      [newId(timestamp * 1000), row],
    ]),
  );
}

function moving(list: EntryList, which: string, hasIds: boolean): string[] {
  // The new id is what gets written; the join of the places below still goes by the old one, which
  // both backups share.
  const id = hasIds ? 'old.id' : 'old.new_id';
  const [dateColumn, date] = list === 'history' ? [', date', `, ${localDateSql()}`] : ['', ''];
  // The entries are inserted before the places that refer to them. Removed entries are copied as
  // well, as traces, but the last condition below gives them no place.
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
