import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { Databases, type SqliteConnection } from '../src/platform/databases';
import { NodeSqlite } from './node-sqlite';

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

  async delete(name: string): Promise<void> {
    for (const suffix of ['', '-journal', '-wal', '-shm']) {
      rmSync(join(this.folder, name + suffix), { force: suffix !== '' });
    }
  }
}
