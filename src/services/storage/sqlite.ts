import type { Databases, QueryResult, Row, SqliteConnection, Statement } from '../../platform/databases';
import { InTurn } from '../in-turn';
import { once } from '../once';

/** An SQL text alone, or with the parameters bound to it. */
export type BatchItem = string | [sql: string, params?: unknown[]];

/** The columns of each table, in their order. Virtual tables are left out. */
export type Layout = ReadonlyMap<string, readonly string[]>;

/** One "?" for each value. */
export const placeholders = (values: readonly unknown[]): string => values.map(() => '?').join(', ');

/** Runs the statements of one connection one at a time, in the order of the calls. */
abstract class SqliteStatements {
  protected readonly queue = new InTurn();
  private lastAnswer: Promise<unknown> = Promise.resolve();

  protected abstract connected(): Promise<SqliteConnection>;

  all<T extends Row = Row>(sql: string, params: unknown[] = []): Promise<T[]> {
    return this.send([[sql, params]], (connection) => connection.all(sql, params) as Promise<T[]>);
  }

  /** As `all`, handed over in pieces while they arrive, so that a long answer never blocks the screen. */
  async each(sql: string, params: unknown[], part: (rows: Row[]) => void): Promise<void> {
    await this.send([[sql, params]], (connection) => connection.all(sql, params, part));
  }

  query(sql: string, params: unknown[] = []): Promise<QueryResult> {
    return this.send([[sql, params]], (connection) => connection.run([[sql, params]]));
  }

  /** Joins as a whole when its turn comes; nothing gets between its statements. Not a transaction. */
  async batch(items: BatchItem[]): Promise<QueryResult | undefined> {
    const statements = statementsOf(items);
    if (!statements.length) return undefined;
    await this.idle();
    return this.send(statements, (connection) => connection.run(statements));
  }

  async layout(): Promise<Layout> {
    const layout = new Map<string, string[]>();
    for (const { table, column } of await this.all(
      `SELECT t.name AS "table", c.name AS "column" FROM sqlite_master t JOIN pragma_table_info(t.name) c
       WHERE t.type = 'table' AND t.rootpage > 0 ORDER BY t.name, c.cid`,
    )) {
      if (!layout.has(table)) layout.set(table, []);
      layout.get(table)!.push(column);
    }
    return layout;
  }

  /** Settles when all that was called before has run. */
  async idle(): Promise<void> {
    await Promise.all([this.queue.idle(), this.lastAnswer]);
  }

  /**
   * Nothing waits for its answer, since a connection works in order: what the user does is on its way at once, and safe
   * when the window closes behind it.
   */
  protected send<T>(statements: Statement[], work: (connection: SqliteConnection) => Promise<T>): Promise<T> {
    const answer = reported(statements, async () => {
      const sent = await this.queue.run(async () => ({ answer: work(await this.connected()) }));
      return sent.answer;
    });
    this.lastAnswer = answer.catch(() => {});
    return answer;
  }
}

/** The handle of an upgrade step: the same connection while its queue is held. */
export class SqliteUpgrade extends SqliteStatements {
  constructor(private readonly connection: SqliteConnection) {
    super();
  }

  protected async connected(): Promise<SqliteConnection> {
    return this.connection;
  }
}

export class SqliteDatabase extends SqliteStatements {
  private constructor(
    private connection: SqliteConnection | undefined,
    private readonly reconnect: () => Promise<SqliteConnection>,
  ) {
    super();
  }

  static async create(databases: Databases, name: string): Promise<SqliteDatabase> {
    const connect = () => databases.open(name);
    return new SqliteDatabase(await connect(), connect);
  }

  /** The caller closes its connection to the file first. */
  static delete(databases: Databases, name: string): Promise<void> {
    return databases.delete(name);
  }

  /** As it was when somebody first asked: enough to see that nothing has to be made or altered. */
  readonly firstLayout = once(() => this.layout());

  isOpened(): boolean {
    return this.connection !== undefined;
  }

  /** At once, without joining the queue: statements that still wait will fail. */
  async close(): Promise<void> {
    if (!this.connection?.lost) await (await this.connected()).close();
    this.connection = undefined;
  }

  /** Holds the queue until the step ends. The step uses its own handle; waiting for this object would wait for ever. */
  beginUpgrade<T>(step: (db: SqliteUpgrade) => Promise<T>): Promise<T> {
    return this.queue.run(async () => step(new SqliteUpgrade(await this.connected())));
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

  /**
   * All of the statements or none. They travel together, so that a window that is closed right behind a change of the
   * user's still has it whole.
   */
  async change(items: BatchItem[]): Promise<void> {
    if (!items.length) return;
    const statements = statementsOf(['BEGIN IMMEDIATE', ...items, 'COMMIT']);
    await this.send(statements, (connection) => {
      const done = connection.run(statements);
      // Nobody's next statement may find a failed one still open. Behind one that has ended this does nothing.
      connection.run([['ROLLBACK', []]]).catch(() => {});
      return done;
    });
  }

  /** Between two works of the queue a lost connection can be replaced; the work under way on it has failed. */
  protected async connected(): Promise<SqliteConnection> {
    if (this.connection?.lost) this.connection = await this.reconnect();
    if (!this.connection) throw new Error('The database is closed');
    return this.connection;
  }
}

const statementsOf = (items: BatchItem[]): Statement[] =>
  items
    .filter((item) => typeof item === 'string' || Array.isArray(item))
    .map((item) => (typeof item === 'string' ? [item, []] : [item[0], item[1] ?? []]));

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
