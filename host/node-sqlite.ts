import Sqlite from 'better-sqlite3';
import type { QueryResult, Row, SqliteConnection, Statement } from '../src/platform/databases';

/** better-sqlite3 binds every number as a fraction: 12 in a TEXT column would become "12.0". */
function bound(value: unknown): unknown {
  if (typeof value === 'number' && Number.isSafeInteger(value)) return BigInt(value);
  if (typeof value === 'boolean') return value ? 1n : 0n;
  return value ?? null;
}

/** Of the texts in it: a note can have a megabyte, and what is sent at once has its limits. */
const longestPiece = 5_000_000; // characters

export class NodeSqlite implements SqliteConnection {
  private readonly db: Sqlite.Database;

  constructor(file: string, { readonly = false } = {}) {
    this.db = new Sqlite(file, { readonly, fileMustExist: readonly });
  }

  get inTransaction(): boolean {
    return this.db.inTransaction;
  }

  pragma(setting: string): void {
    this.db.pragma(setting);
  }

  /** Hands the rows over as lists, `size` at a time, or fewer when they are long. */
  pieces(sql: string, params: unknown[], size: number, piece: (columns: string[], rows: unknown[][]) => void): void {
    const statement = this.db.prepare(sql);
    const columns = statement.columns().map((column) => column.name);
    let rows: unknown[][] = [];
    let length = 0;
    for (const row of statement.raw().iterate(...params.map(bound)) as Iterable<unknown[]>) {
      rows.push(row);
      for (const value of row) if (typeof value === 'string') length += value.length;
      if (rows.length < size && length < longestPiece) continue;
      piece(columns, rows);
      rows = [];
      length = 0;
    }
    if (rows.length) piece(columns, rows);
  }

  async all(sql: string, params: unknown[], part?: (rows: Row[]) => void): Promise<Row[]> {
    const rows = this.db.prepare(sql).all(...params.map(bound)) as Row[];
    if (!part) return rows;
    if (rows.length) part(rows);
    return [];
  }

  async run(statements: Statement[]): Promise<QueryResult> {
    let result: QueryResult = { changes: 0, lastId: 0 };
    for (const [index, [sql, params]] of statements.entries()) {
      try {
        result = this.runOne(sql, params);
      } catch (e) {
        throw Object.assign(e as Error, { failedAt: index });
      }
    }
    return result;
  }

  async close(): Promise<void> {
    this.db.close();
  }

  private runOne(sql: string, params: unknown[]): QueryResult {
    const statement = this.db.prepare(sql);
    const values = params.map(bound);
    if (statement.reader) {
      statement.all(...values);
      return { changes: 0, lastId: 0 };
    }
    const { changes, lastInsertRowid } = statement.run(...values);
    return { changes, lastId: Number(lastInsertRowid) };
  }
}
