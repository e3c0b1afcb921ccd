export type Row = Record<string, any>;
export type Statement = [sql: string, params: unknown[]];

export interface QueryResult {
  changes: number;
  lastId: number;
}

/** One native connection to an SQLite file. */
export interface SqliteConnection {
  /** True when it has ended by itself: every call fails, and only a new one can go on. */
  readonly lost?: boolean;
  /** All rows, or, with `part`, none: they are handed over in pieces as they arrive. */
  all(sql: string, params: unknown[], part?: (rows: Row[]) => void): Promise<Row[]>;
  /** Runs the statements in order up to the first failure, whose error carries its position as `failedAt`. */
  run(statements: Statement[]): Promise<QueryResult>;
  close(): Promise<void>;
}

/** The SQLite files of the apps, addressed by file name. */
export abstract class Databases {
  /** False in the web edition, where records lie in the browser's object databases. */
  abstract readonly available: boolean;
  /** Opens for reading and writing, with foreign keys enforced, and creates a missing file. */
  abstract open(name: string): Promise<SqliteConnection>;
  abstract delete(name: string): Promise<void>;
  /** Makes a copy as the database is at one moment, also while others use it. */
  abstract copy(name: string, copy: string): Promise<void>;
}
