import type { Databases } from '../../platform/databases';
import type { Files } from '../../platform/files';
import { categoryKeys, type CategoryKey } from '../../services/content-address';
import { now } from '../../services/storage/change-time';
import { SqliteDatabase } from '../../services/storage/sqlite';
import { distinctIds } from '../user-content-id';
import { mergeRules } from './row-rules';
import { columnsOf, withIndexes } from './sqlite-material';
import type { Share, UserData } from './user-data';
import {
  emptyBackup,
  type EntryRecord,
  type NoteRecord,
  type PlacedList,
  type UserDataBackup,
} from './user-data-backup';

/** Reads one of the files into a backup. */
type Reader = (db: SqliteDatabase, backup: UserDataBackup) => Promise<void>;

/** Versions before `user.db` had a file for each kind of material. */
const readers: Record<PlacedList | 'read' | 'notes', Reader> = {
  annotations: placed('annotations'),
  bookmarks: placed('bookmarks'),
  highlights: placed('highlights'),
  statistics: placed('statistics'),
  lastread: placed('lastread'),
  read: readEntries,
  notes: readNotes,
};
const names = Object.keys(readers) as (keyof typeof readers)[];

export class OlderDatabases {
  constructor(
    private readonly databases: Databases,
    private readonly files: Files,
    private readonly userData: UserData,
  ) {}

  async exist(): Promise<boolean> {
    return (await this.found()).length > 0;
  }

  /**
   * Moves what they hold into `user.db` and removes them. A file that can't be read stays, and its failure is returned.
   * Broken off at any moment, it can be done again: what is there already is found by its place or id.
   */
  async migrate(share?: Share): Promise<unknown[]> {
    const backup = emptyBackup();
    const failures: unknown[] = [];
    const read: string[] = [];
    for (const name of await this.found()) {
      try {
        const db = await SqliteDatabase.create(this.databases, `${name}.db`);
        await readers[name](db, backup).finally(() => db.close());
        read.push(name);
      } catch (e) {
        failures.push(e);
      }
    }
    await this.userData.bringIn({ backup, rules: mergeRules.olderVersion, replaced: new Set() }, share);
    for (const name of read) {
      await this.databases.delete(`${name}.db`).catch((e: unknown) => failures.push(e));
    }
    return failures;
  }

  private async found(): Promise<(keyof typeof readers)[]> {
    const exists = await Promise.all(names.map((name) => this.files.exists(`databases/${name}.db`).catch(() => false)));
    return names.filter((_, i) => exists[i]);
  }
}

/** Some versions called the time of the last change `date`. */
async function timeColumn(db: SqliteDatabase, table: string): Promise<string> {
  return (await db.layout()).get(table)?.includes('timestamp') ? 'timestamp' : 'date';
}

/** One table for each category. Those before a broken one arrive all the same. */
function placed(list: PlacedList): Reader {
  return async (db, backup) => {
    for (const category of categoryKeys) {
      const time = list === 'lastread' ? `${now()}` : await timeColumn(db, category);
      const columns = columnsOf(list, category).map(([name, field]) => {
        return `${name === 'timestamp' ? time : name === 'deleted' ? '0' : name} AS ${field}`;
      });
      const rows = await db.all(`SELECT ${columns.join(', ')} FROM ${category}`);
      backup[list][category] = rows.map((row) => (list === 'highlights' ? withIndexes(row) : row)) as never;
    }
  };
}

/** The reading list and the history: an entry's type is 0 in the one and 1 in the other. */
async function readEntries(db: SqliteDatabase, backup: UserDataBackup): Promise<void> {
  const time = await timeColumn(db, 'read');
  const found: Record<'read' | 'history', EntryRecord[]> = { read: [], history: [] };
  const newId = distinctIds();
  for (const category of categoryKeys) {
    const [first, second, verse] = placeColumns(category);
    // What has no row in `read` has neither a time nor a list.
    const rows = await db.all(
      `SELECT type, ${time} AS time, module, ${first} AS first, ${second} AS second, ${verse} AS verse
       FROM ${category} AS place JOIN read ON read.id = place.id ORDER BY place.rowid`,
    );
    for (const { type, time: timestamp, module: moduleId, first, second, verse } of rows) {
      const contentParams = verse ? [first, second, verse] : [first, second];
      const id = newId(timestamp * 1000);
      found[type ? 'history' : 'read'].push({ id, category, moduleId, contentParams, timestamp, deleted: 0 });
    }
  }
  backup.read.push(...found.read);
  backup.history.push(...found.history);
}

const placeColumns = (category: CategoryKey) =>
  columnsOf('bookmarks', category)
    .slice(1, 4)
    .map(([name]) => name);

async function readNotes(db: SqliteDatabase, backup: UserDataBackup): Promise<void> {
  const time = await timeColumn(db, 'notes');
  const categories = await db.all("SELECT rowid AS id, COALESCE(title, '') AS title, 0 AS deleted FROM categories");
  const ids = new Set(categories.map(({ id }) => id));
  const notes = await db.all(
    `SELECT ${time} AS time, category, COALESCE(title, '') AS title, COALESCE(text, '') AS text,
     COALESCE(html, '') AS html FROM notes ORDER BY rowid`,
  );
  backup.notes.categories = categories as never;
  const newId = distinctIds();
  backup.notes.notes = notes.map(({ time, category, title, text, html }): NoteRecord => {
    return {
      id: newId(time * 1000),
      category: ids.has(category) ? category : 0,
      title,
      text,
      html,
      scroll: 0,
      deleted: 0,
      timestamp: now(),
    };
  });
}
