/*
 * Runs the app's SQLite work in the process behind the window. Opening a database yields a number
 * from that process, and the connection made here keeps the number together with the socket that
 * it came from. Its statements therefore stay with that socket and don't move to a later one.
 */
import { Databases, type QueryResult, type Row, type SqliteConnection, type Statement } from '../databases';
import type { HostConnection } from './connection';
import type { HostSocket } from './socket';

export class HostDatabases extends Databases {
  readonly available = true;

  constructor(private readonly host: HostConnection) {
    super();
  }

  async open(name: string): Promise<SqliteConnection> {
    const socket = await this.host.socket();
    return new HostSqlite(socket, await socket.calls.openDatabase(name));
  }

  async delete(name: string): Promise<void> {
    await (await this.host.socket()).calls.deleteDatabase(name);
  }

  async copy(name: string, copy: string): Promise<void> {
    await (await this.host.socket()).calls.copyDatabase(name, copy);
  }
}

class HostSqlite implements SqliteConnection {
  lost = false;

  constructor(
    private readonly socket: HostSocket,
    private readonly id: number,
  ) {
    // Never goes back to false: the number ends with its socket, so the database has to be opened
    // again.
    void socket.lost.then(() => (this.lost = true));
  }

  async all(sql: string, params: unknown[], part?: (rows: Row[]) => void): Promise<Row[]> {
    const all: Row[] = [];
    // Earlier pieces come in through the socket's message handler, where a throw by `part` would
    // not reach this method's caller. The first one is kept and thrown after the last piece.
    const failures: unknown[] = [];
    await this.socket.query(this.id, sql, params, (columns, values) => {
      const rows = values.map((row) => record(columns, row));
      // With `part` the returned list stays empty.
      if (!part) for (const row of rows) all.push(row);
      else if (rows.length) {
        try {
          part(rows);
        } catch (e) {
          failures.push(e);
        }
      }
    });
    if (failures.length) throw failures[0];
    return all;
  }

  run(statements: Statement[]): Promise<QueryResult> {
    return this.socket.calls.runStatements(this.id, statements);
  }

  close(): Promise<void> {
    return this.socket.calls.closeDatabase(this.id);
  }
}

/**
 * Columns id and text with the values 1 and 'a' give { id: 1, text: 'a' }; of two columns with the
 * same name the later value stays.
 */
function record(columns: string[], values: unknown[]): Row {
  const row: Row = {};
  for (let i = 0; i < columns.length; i++) row[columns[i]] = values[i];
  return row;
}
