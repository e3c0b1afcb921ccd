import { categoryKeys, type CategoryKey, perCategory } from '../../services/content-address';
import { categoryStorage } from '../../services/storage/categories';
import type { Row } from '../../platform/databases';
import type { Layout, SqliteDatabase, SqliteUpgrade } from '../../services/storage/sqlite';
import { annotationKind } from '../annotations';
import { bookmarkKind } from '../bookmarks';
import { highlightKind } from '../highlights';
import { searchedText } from '../notes/note-tables';
import { readMarkKind } from '../read-marks';
import type { EntryList } from '../storage/entries';
import { keyFields, type Done, type Material, type OpenEntries, type OpenNotes, type OpenPlaced } from './material';
import type { SharedVersion } from './note-versions';
import {
  entryLists,
  jsonPieces,
  placedLists,
  type EntryRecord,
  type NoteRecord,
  type PlacedList,
  type PlacedRecord,
  type UserDataBackup,
} from './user-data-backup';

type Column = [name: string, field: string];

const contents: Record<PlacedList, readonly string[]> = {
  annotations: annotationKind.columns,
  bookmarks: bookmarkKind.columns,
  highlights: highlightKind.columns,
  statistics: readMarkKind.columns,
  lastread: ['offset'],
};

/** The columns of a table, each with the name that a backup has for it. */
export function columnsOf(list: PlacedList, category: CategoryKey): Column[] {
  const { columns, fields } = categoryStorage[category];
  const place = columns.map(([name], i): Column => [name, fields[i]]);
  const times = list === 'lastread' ? ['timestamp'] : ['deleted', 'timestamp'];
  return [
    ['module', 'moduleId'],
    ...place.slice(0, list === 'statistics' ? 2 : 3),
    ...[...contents[list], ...times].map((name): Column => [name, name]),
  ];
}

const placeColumns = (category: CategoryKey) => [
  'id',
  'module',
  ...categoryStorage[category].columns.map(([name]) => name),
];

/** What `user.db` holds, by table. Its dates are made from the times. */
export const knownColumns = (): Layout =>
  new Map([
    ...categoryKeys.flatMap((category): [string, string[]][] => [
      ...placedLists.map((list): [string, string[]] => {
        return [`${list}_${category}`, [...columnsOf(list, category).map(([name]) => name), 'date']];
      }),
      ...entryLists.map((list): [string, string[]] => [`${list}_${category}`, placeColumns(category)]),
    ]),
    ...entryLists.map((list): [string, string[]] => [list, ['id', 'timestamp', 'deleted', 'date']]),
    ['categories', ['id', 'title', 'deleted']],
    ['notes', ['id', 'category', 'title', 'text', 'html', 'scroll', 'deleted', 'timestamp']],
  ]);

const times = ['deleted', 'timestamp'];

/** Rows that lack a part of their key are in no list and on no screen. */
function selection(list: PlacedList, category: CategoryKey, columns: Column[], layout?: Layout): string {
  const table = `${list}_${category}`;
  const key = keyFields(list, category);
  const value = (name: string) => {
    if (!times.includes(name)) return name;
    // Positions had no time once.
    return layout && !layout.get(table)!.includes(name) ? '0' : `COALESCE(${name}, 0)`;
  };
  const whole = columns.filter(([, field]) => key.includes(field)).map(([name]) => `${name} IS NOT NULL`);
  return `SELECT ${columns.map(([name, field]) => `${value(name)} AS ${field}`).join(', ')}
    FROM ${table} WHERE ${whole.join(' AND ')}`;
}

const noteColumns = `id, COALESCE(category, 0) AS category, COALESCE(title, '') AS title, COALESCE(text, '') AS text,
  COALESCE(html, '') AS html, scroll, COALESCE(deleted, 0) AS deleted, COALESCE(timestamp, 0) AS timestamp`;

type Readable = Pick<SqliteDatabase, 'each' | 'layout'>;

async function rowsOf<T>(db: Readable, sql: string, record: (row: any) => T): Promise<T[]> {
  const records: T[] = [];
  await db.each(sql, [], (rows) => {
    for (const row of rows) records.push(record(row));
  });
  return records;
}

const asItIs = (row: any) => row;

/** Colours that can't be read don't keep the rest from being saved. */
export function withIndexes(row: any): PlacedRecord {
  let indexes: unknown;
  try {
    indexes = JSON.parse(row.indexes);
  } catch {
    console.warn(`Unreadable colours of a highlight: ${row.indexes}`);
  }
  row.indexes = Array.isArray(indexes) ? indexes : [];
  return row;
}

/** Everything that `user.db` holds, or another database of the same layout. */
export async function readMaterial(db: Readable): Promise<UserDataBackup> {
  const backup: Record<string, unknown> = {};
  const layout = await db.layout();
  for (const list of placedLists) {
    const records = perCategory<PlacedRecord[]>(() => []);
    for (const category of categoryKeys) {
      if (!layout.has(`${list}_${category}`)) continue;
      const sql = selection(list, category, columnsOf(list, category), layout);
      records[category] = await rowsOf(db, sql, list === 'highlights' ? withIndexes : asItIs);
    }
    backup[list] = records;
  }
  for (const list of entryLists) backup[list] = await readEntries(db, list);
  backup['notes'] = {
    categories: await rowsOf(db, 'SELECT id, title, COALESCE(deleted, 0) AS deleted FROM categories', asItIs),
    notes: await rowsOf(db, `SELECT ${noteColumns} FROM notes`, asItIs),
  };
  return backup as unknown as UserDataBackup;
}

async function readEntries(db: Readable, list: EntryList): Promise<EntryRecord[]> {
  const entries: EntryRecord[][] = [];
  for (const category of categoryKeys) {
    const [first, second, verse] = categoryStorage[category].columns.map(([name]) => name);
    const sql = `SELECT id, module, ${first} AS first, ${second} AS second, ${verse} AS verse, timestamp
      FROM ${list}_${category} JOIN ${list} USING (id) WHERE COALESCE(deleted, 0) = 0
      AND module IS NOT NULL AND first IS NOT NULL AND second IS NOT NULL`;
    const live = await rowsOf(db, sql, ({ id, module: moduleId, first, second, verse, timestamp }): EntryRecord => {
      const contentParams = verse ? [first, second, verse] : [first, second];
      return { id, category, moduleId, contentParams, timestamp, deleted: 0 };
    });
    entries.push(live);
  }
  const deleted = await rowsOf(db, `SELECT id, deleted FROM ${list} WHERE deleted > 0`, ({ id, deleted }) => {
    return { id, category: '', moduleId: 0, contentParams: [], timestamp: 0, deleted } satisfies EntryRecord;
  });
  return [...entries, deleted].flat();
}

/** Writes many rows with few statements: each gets its rows as one JSON list. */
async function writeRows(
  db: SqliteUpgrade,
  into: string,
  rows: unknown[][],
  { end = '', done = () => {} }: { end?: string; done?: Done } = {},
): Promise<void> {
  if (!rows.length) return;
  const values = rows[0].map((_, i) => `value ->> ${i}`).join(', ');
  // "WHERE TRUE" tells the parser that "ON" begins no join.
  const sql = `${into} SELECT ${values} FROM json_each(?) WHERE TRUE ${end}`;
  for (const piece of jsonPieces(rows)) {
    await db.query(sql, [`[${piece.join()}]`]);
    done(piece.length);
  }
}

const idList = '(SELECT value FROM json_each(?))';

/** The tables of `user.db` within one transaction. Dates are left to the lists, which make them when they miss some. */
export class SqliteMaterial implements Material {
  constructor(private readonly db: SqliteUpgrade) {}

  placed(list: PlacedList, step: (records: OpenPlaced) => Promise<void>): Promise<void> {
    const { db } = this;
    return step({
      known: async (category, keyOf) => {
        const key = keyFields(list, category);
        const needed = columnsOf(list, category).filter(([name, field]) => key.includes(field) || times.includes(name));
        return new Map(await rowsOf(db, selection(list, category, needed), (record) => [keyOf(record), record]));
      },
      clear: async (category) => void (await db.query(`DELETE FROM ${list}_${category}`)),
      write: (category, records, done) => {
        const columns = columnsOf(list, category);
        const value = (record: PlacedRecord, field: string) =>
          field === 'indexes' ? JSON.stringify(record[field]) : record[field];
        return writeRows(
          db,
          `REPLACE INTO ${list}_${category} (${columns.map(([name]) => name).join(', ')})`,
          records.map((record) => columns.map(([, field]) => value(record, field) ?? null)),
          { done },
        );
      },
    });
  }

  entries(list: EntryList, step: (records: OpenEntries) => Promise<void>): Promise<void> {
    const { db } = this;
    const places = categoryKeys.map((category) => `${list}_${category}`);
    return step({
      known: async () => {
        const sql = `SELECT id, COALESCE(timestamp, 0) AS timestamp, COALESCE(deleted, 0) AS deleted FROM ${list}`;
        return new Map(await rowsOf(db, sql, (entry) => [entry.id, entry]));
      },
      clear: async () => void (await db.batch([...places, list].map((table) => `DELETE FROM ${table}`))),
      write: async (entries, done) => {
        if (!entries.length) return;
        await writeRows(
          db,
          `INSERT INTO ${list} (id, timestamp, deleted)`,
          entries.map(({ id, timestamp, deleted }) => [id, timestamp, deleted ?? 0]),
          {
            end: 'ON CONFLICT (id) DO UPDATE SET timestamp = excluded.timestamp, deleted = excluded.deleted',
            done,
          },
        );
        const ids = JSON.stringify(entries.map(({ id }) => id));
        for (const table of places) await db.query(`DELETE FROM ${table} WHERE id IN ${idList}`, [ids]);
        for (const category of categoryKeys) {
          const live = entries.filter((entry) => entry.category === category && !entry.deleted);
          await writeRows(
            db,
            `INSERT INTO ${list}_${category} (${placeColumns(category).join(', ')})`,
            live.map(({ id, moduleId, contentParams: [first, second, verse] }) => {
              return [id, moduleId, first || null, second || null, verse || null];
            }),
          );
        }
      },
    });
  }

  notes(step: (records: OpenNotes) => Promise<void>): Promise<void> {
    const { db } = this;
    const versions = () => rowsOf<SharedVersion>(db, 'SELECT id, shared, merged AS words FROM notes_versions', asItIs);
    return step({
      versions,
      read: async (id) => {
        const [note] = await db.all(`SELECT ${noteColumns} FROM notes WHERE id = ?`, [id]);
        return note as NoteRecord & Row;
      },
      known: async () => ({
        versions: await versions(),
        categories: await rowsOf(db, 'SELECT id, title, COALESCE(deleted, 0) AS deleted FROM categories', asItIs),
        notes: await rowsOf(
          db,
          `SELECT id, COALESCE(category, 0) AS category, title, scroll, COALESCE(deleted, 0) AS deleted,
           COALESCE(timestamp, 0) AS timestamp FROM notes WHERE id IS NOT NULL`,
          asItIs,
        ),
      }),
      clear: async () =>
        void (await db.batch(
          ['notes', 'notes_search', 'notes_versions', 'categories'].map((table) => `DELETE FROM ${table}`),
        )),
      write: async ({ categories, notes, versions }, done) => {
        await writeRows(
          db,
          'REPLACE INTO notes_versions (id, shared, merged)',
          versions.map(({ id, shared, words }) => [id, shared, words ?? null]),
        );
        await writeRows(
          db,
          'INSERT INTO categories (id, title, deleted)',
          categories.map(({ id, title, deleted }) => [id, title, deleted]),
          { end: 'ON CONFLICT (id) DO UPDATE SET deleted = excluded.deleted' },
        );
        if (!notes.length) return;
        const ids = JSON.stringify(notes.map(({ id }) => id));
        await db.query(`DELETE FROM notes_search WHERE id IN ${idList}`, [ids]);
        await writeRows(
          db,
          'REPLACE INTO notes (id, category, title, text, html, scroll, deleted, timestamp)',
          notes.map((note) => [
            ...titlePart(note),
            note.text,
            note.html,
            note.scroll,
            note.deleted ?? 0,
            note.timestamp,
          ]),
          { done },
        );
        await writeRows(
          db,
          'INSERT INTO notes_search (id, category, title, text, lower)',
          notes.filter((note) => !note.deleted).map((note) => [...titlePart(note), ...searchedText(note.text)]),
        );
      },
    });
  }
}

const titlePart = ({ id, category, title }: NoteRecord) => [id, category || null, title];
