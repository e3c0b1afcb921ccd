import type { Databases, QueryResult, Row, SqliteConnection, Statement } from '../../platform/databases';

/** An SQL text alone, or with the parameters bound to it. */
export type BatchItem = string | [sql: string, params?: unknown[]];

/** Runs the statements of one connection one at a time, in the order of the calls. */
abstract class SqliteStatements {
  private queue: Promise<unknown> = Promise.resolve();

  constructor(protected connection: SqliteConnection | undefined) {}

  /** A failure reaches its own caller only; the queue goes on. */
  protected join<T>(work: () => Promise<T>): Promise<T> {
    const result = this.queue.then(work);
    this.queue = result.catch(() => {});
    return result;
  }

  protected get open(): SqliteConnection {
    if (!this.connection) throw new Error('The database is closed');
    return this.connection;
  }

  all<T extends Row = Row>(sql: string, params: unknown[] = []): Promise<T[]> {
    return this.join(() => reported([[sql, params]], () => this.open.all(sql, params))) as Promise<T[]>;
  }

  /** As `all`, handed over in pieces while they arrive, so that a long answer never blocks the screen. */
  each(sql: string, params: unknown[], part: (rows: Row[]) => void): Promise<void> {
    return this.join(() =>
      reported([[sql, params]], async () => {
        await this.open.all(sql, params, part);
      }),
    );
  }

  query(sql: string, params: unknown[] = []): Promise<QueryResult> {
    return this.join(() => reported([[sql, params]], () => this.open.run([[sql, params]])));
  }

  /** Joins as a whole when its turn comes; nothing gets between its statements. Not a transaction. */
  async batch(items: BatchItem[]): Promise<QueryResult | undefined> {
    const statements = items
      .filter((item) => typeof item === 'string' || Array.isArray(item))
      .map((item): Statement => (typeof item === 'string' ? [item, []] : [item[0], item[1] ?? []]));
    if (!statements.length) return undefined;
    await this.queue;
    return this.join(() => reported(statements, () => this.open.run(statements)));
  }
}

/** The handle of an upgrade step: the same connection while its queue is held. */
export class SqliteUpgrade extends SqliteStatements {}

export class SqliteDatabase extends SqliteStatements {
  static async create(databases: Databases, name: string): Promise<SqliteDatabase> {
    return new SqliteDatabase(await databases.open(name));
  }

  /** The caller closes its connection to the file first. */
  static delete(databases: Databases, name: string): Promise<void> {
    return databases.delete(name);
  }

  isOpened(): boolean {
    return this.connection !== undefined;
  }

  /** At once, without joining the queue: statements that still wait will fail. */
  async close(): Promise<void> {
    await this.open.close();
    this.connection = undefined;
  }

  /** Settles when all that was called before has run. */
  idle(): Promise<void> {
    return this.join(async () => {});
  }

  /** Holds the queue until the step ends. The step uses its own handle; waiting for this object would wait for ever. */
  beginUpgrade<T>(step: (db: SqliteUpgrade) => Promise<T>): Promise<T> {
    return this.join(() => step(new SqliteUpgrade(this.open)));
  }

  /** All of the step or nothing, and nobody else's statements among it. */
  transaction<T>(step: (db: SqliteUpgrade) => Promise<T>): Promise<T> {
    return this.beginUpgrade(async (db) => {
      await db.query('BEGIN IMMEDIATE');
      try {
        const result = await step(db);
        await db.query('COMMIT');
        return result;
      } catch (e) {
        // Some failures (a full disk) have rolled back already, and there is nothing left to undo.
        await db.query('ROLLBACK').catch(() => {});
        throw e;
      }
    });
  }
}

/** Writes a failed statement to the console and puts it into the error's message. */
async function reported<T>(statements: Statement[], work: () => Promise<T>): Promise<T> {
  try {
    return await work();
  } catch (e: any) {
    const [query, params] = statements[e.failedAt ?? 0];
    console.error(query);
    console.error(params);
    console.error(e);
    e.message = JSON.stringify({ query, params, message: e.message });
    throw e;
  }
}
