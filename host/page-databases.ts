import { realpathSync } from 'node:fs';
import { basename, dirname, resolve } from 'node:path';
import { setImmediate as turnOfOthers } from 'node:timers/promises';
import type { QueryResult, Statement } from '../src/platform/databases';
import type { RowPiece } from '../src/platform/host/contract';
import { InTurn } from '../src/services/in-turn';
import type { DataFolder } from './data-folder';
import { FolderDatabases } from './folder-databases';
import { NodeSqlite } from './node-sqlite';
import { onceFree } from './once-free';

const pieceSize = 1000; // rows
/** For so long one page may read while others wait. */
const longestTurn = 50; // ms

interface Connection {
  file: string;
  /** Missing until the next call when the file had to make way. */
  db?: NodeSqlite;
  /** While a call waits for another window's lock, the later ones of its connection wait behind it. */
  calls: InTurn;
}

/** The connections of one page. Closing one ends what was called before, and rolls back what it left open. */
export class PageDatabases {
  private readonly connections = new Map<number, Connection>();
  private last = 0;
  private left = false;
  private turnBegan = 0;

  constructor(private readonly folder: DataFolder) {}

  async open(name: string): Promise<number> {
    const connection: Connection = { file: this.folder.database(name), calls: new InTurn() };
    const id = ++this.last;
    // Known from now on, so that a page that leaves meanwhile takes it along.
    this.connections.set(id, connection);
    try {
      await unlocked(() => opened(this.connection(id)));
    } catch (e) {
      this.connections.delete(id);
      throw e;
    }
    return id;
  }

  /** Lets files be moved that are open here. Whoever goes on finds what is there then. */
  letGo(files: string[]): void {
    for (const connection of this.connections.values()) {
      if (!connection.db || !files.includes(connection.file)) continue;
      if (connection.db.inTransaction) throw Object.assign(new Error('The file is in use'), { code: 'EBUSY' });
      void connection.db.close();
      connection.db = undefined;
    }
  }

  async close(id: number): Promise<void> {
    const connection = this.connection(id);
    this.connections.delete(id);
    await connection.calls.run(() => connection.db?.close());
  }

  /** The page has left: what it changed is still stored, but nothing is read for it any more. */
  async closeAll(): Promise<void> {
    this.left = true;
    await Promise.all([...this.connections.keys()].map((id) => this.close(id)));
  }

  async delete(name: string): Promise<void> {
    const file = this.folder.database(name);
    await new FolderDatabases(dirname(file)).delete(name);
  }

  async copy(name: string, copy: string): Promise<void> {
    const [from, to] = [name, copy].map((file) => this.folder.database(file));
    await new FolderDatabases(dirname(from)).copy(name, basename(to));
  }

  /** Gives all pieces but the last to `piece`, and answers that one. */
  async rows(id: number, sql: string, params: unknown[], piece: (...rows: RowPiece) => void): Promise<RowPiece> {
    const connection = this.connection(id);
    const { file, calls } = connection;
    const [[, values]] = withinFolder(file, [[sql, params]]);
    let last: RowPiece | undefined;
    await calls.run(() =>
      unlocked(async () => {
        if (performance.now() - this.turnBegan > longestTurn) {
          await turnOfOthers();
          this.turnBegan = performance.now();
        }
        if (this.left) return;
        opened(connection).pieces(sql, values, pieceSize, (...rows) => {
          if (last) piece(...last);
          last = rows;
        });
      }),
    );
    return last ?? [[], []];
  }

  async run(id: number, statements: Statement[]): Promise<QueryResult> {
    const connection = this.connection(id);
    const { file, calls } = connection;
    let rest = withinFolder(file, statements);
    let done = 0;
    return calls.run(() =>
      unlocked(async () => {
        const db = opened(connection);
        try {
          return await db.run(rest);
        } catch (e: any) {
          done += e.failedAt;
          rest = rest.slice(e.failedAt);
          throw Object.assign(e, { failedAt: done });
        }
      }),
    );
  }

  private connection(id: number): Connection {
    const connection = this.connections.get(id);
    if (!connection) throw new Error('The database is closed');
    return connection;
  }
}

/** At once, so that no file is moved between this and what it is for. */
function opened(connection: Connection): NodeSqlite {
  if (connection.db) return connection.db;
  const db = new NodeSqlite(connection.file);
  try {
    // SQLite itself would wait for a lock with the whole process standing still, and with it the window that holds it.
    db.pragma('busy_timeout = 0');
    // Files made on phones come with a write-ahead log, but `user.db` is copied as one file.
    db.pragma('journal_mode = DELETE');
  } catch (e) {
    void db.close();
    throw e;
  }
  return (connection.db = db);
}

/** Up to five seconds. */
const unlocked = <T>(work: () => T | Promise<T>) => onceFree(work, 20, 250);

/** A statement too can reach files: it may attach a database that lies beside the connection's own, and nothing else. */
const withinFolder = (file: string, statements: Statement[]): Statement[] =>
  statements.map(([sql, params]) => {
    if (!/attach|vacuum/i.test(sql) || sql === 'VACUUM') return [sql, params];
    // SQLite tells a page where its file lies without the links on the way.
    const folder = realpathSync(dirname(file));
    const other = resolve(folder, String(params[0]));
    if (!/^ATTACH \? AS \w+$/.test(sql) || realpathSync(dirname(other)) !== folder) {
      throw new Error('Only a database of the same folder can be attached');
    }
    return [sql, [other]];
  });
