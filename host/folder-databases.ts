import Sqlite from 'better-sqlite3';
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { Databases, type SqliteConnection } from '../src/platform/databases';
import { NodeSqlite } from './node-sqlite';

/** Of 4 kB: a few ms, after which others get their turn. */
const pagesAtOnce = 2000;

/** The database files of one folder, for programs that run beside the page: the library, tests. */
export class FolderDatabases extends Databases {
  readonly available = true;

  constructor(
    private readonly folder: string,
    private readonly options: { readonly?: boolean } = {},
  ) {
    super();
  }

  async open(name: string): Promise<SqliteConnection> {
    return new NodeSqlite(join(this.folder, name), this.options);
  }

  async copy(name: string, copy: string): Promise<void> {
    const db = new Sqlite(join(this.folder, name), { readonly: true });
    try {
      await db.backup(join(this.folder, copy), { progress: () => pagesAtOnce });
    } finally {
      db.close();
    }
  }

  async delete(name: string): Promise<void> {
    for (const suffix of ['', '-journal', '-wal', '-shm']) {
      rmSync(join(this.folder, name + suffix), { force: suffix !== '' });
    }
  }
}
