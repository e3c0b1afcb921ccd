import type { IDBPDatabase, IDBPTransaction } from 'idb';
import { abort, hasEndedWhenLeft, openDatabase, pageShown } from './page-left';
import { unchanging, userDatabases } from './set-aside';

/** Makes or alters the stores; `oldVersion` is 0 for a new database. */
export type ObjectUpgrade = (
  db: IDBPDatabase,
  oldVersion: number,
  transaction: IDBPTransaction<unknown, string[], 'versionchange'>,
) => void | Promise<void>;

/** One of the browser's object databases: opened on first use, given up when another tab upgrades it, then reopened. */
export class ObjectDatabase {
  private opened?: Promise<IDBPDatabase>;

  constructor(
    readonly name: string,
    private readonly version: number,
    private readonly upgrade: ObjectUpgrade,
    /** A version of which this one can use the stores, too. */
    private readonly later = version,
    /** Comes before each use. */
    private readonly prepare?: (db: IDBPDatabase) => Promise<void> | undefined,
  ) {}

  open(): Promise<IDBPDatabase> {
    return this.use((db) => db);
  }

  /** For steps that begin transactions of their own. When the first can't begin, they are called again. */
  async use<T>(step: (db: IDBPDatabase) => T | Promise<T>): Promise<T> {
    if (userDatabases.includes(this.name)) await unchanging();
    const opened = this.connection();
    const begin = async (db: IDBPDatabase) => {
      await this.prepare?.(db);
      await pageShown();
      return step(db);
    };
    try {
      return await begin(await opened);
    } catch (e) {
      if ((e as Error).name !== 'InvalidStateError') throw e;
      // Some browsers drop the connection of a page that was long in the background, without telling it.
      if (this.opened === opened) this.opened = undefined;
      return begin(await this.connection());
    }
  }

  private connection(): Promise<IDBPDatabase> {
    return (this.opened ??= this.connect().catch((e: unknown) => {
      this.opened = undefined;
      console.error(`${this.name}:`, e);
      throw new Error('Error opening DB', { cause: e });
    }));
  }

  private connect(): Promise<IDBPDatabase> {
    return this.openAt(this.version).catch((e: unknown) => {
      if (this.later === this.version || (e as Error).name !== 'VersionError') throw e;
      return this.openAt(this.later);
    });
  }

  /** A browser that keeps nothing for the page can refuse by throwing. */
  private async openAt(version: number): Promise<IDBPDatabase> {
    await pageShown();
    let upgrading: IDBPTransaction<unknown, string[], 'versionchange'> | undefined;
    const opened = openDatabase(this.name, version, {
      upgrade: (db, old, _new, transaction) => {
        upgrading = transaction;
        // A step that fails leaves the old layout whole.
        transaction.done.catch(() => {});
        (async () => this.upgrade(db, old, transaction))().catch((e: unknown) => {
          console.error(`${this.name}:`, e);
          abort(transaction);
        });
      },
      blocking: (_current, _blocked, event) => {
        (event.target as IDBDatabase).close();
        this.opened = undefined;
      },
      terminated: () => {
        this.opened = undefined;
      },
    });
    return opened.catch((e: unknown) => {
      if (!hasEndedWhenLeft(upgrading)) throw e;
      return this.openAt(version);
    });
  }

  /** What the step reads belongs together. The rule of `write` holds for it too. */
  read<T>(
    stores: string | string[],
    step: (transaction: IDBPTransaction<unknown, string[], 'readonly'>) => Promise<T>,
  ): Promise<T> {
    return this.run(stores, 'readonly', step);
  }

  /**
   * All of the step or nothing. The step awaits only requests of its own transaction: anything else lets the browser
   * commit early.
   */
  write<T>(
    stores: string | string[],
    step: (transaction: IDBPTransaction<unknown, string[], 'readwrite'>) => Promise<T>,
  ): Promise<T> {
    return this.run(stores, 'readwrite', step);
  }

  private async run<T, Mode extends 'readonly' | 'readwrite'>(
    stores: string | string[],
    mode: Mode,
    step: (transaction: IDBPTransaction<unknown, string[], Mode>) => Promise<T>,
  ): Promise<T> {
    const durable = { durability: 'strict' } as const;
    const transaction = await this.use((db) => db.transaction(stores as string[], mode, durable));
    try {
      return await inTransaction(transaction, step);
    } catch (e) {
      if (!hasEndedWhenLeft(transaction)) throw e;
      return this.run(stores, mode, step);
    }
  }
}

/** All of the step or nothing. The rule of `ObjectDatabase.write` holds for it. */
export async function inTransaction<T, Mode extends IDBTransactionMode>(
  transaction: IDBPTransaction<unknown, string[], Mode>,
  step: (transaction: IDBPTransaction<unknown, string[], Mode>) => Promise<T>,
): Promise<T> {
  const failed = (cause: unknown) => {
    console.error(`${transaction.db.name}:`, cause);
    return new Error('Transaction failed', { cause });
  };
  let result: T;
  try {
    result = await step(transaction);
  } catch (e) {
    const ended = transaction.done.catch(() => {});
    abort(transaction);
    await ended;
    throw e instanceof DOMException ? failed(transaction.error ?? e) : e;
  }
  await transaction.done.catch((e: unknown) => Promise.reject(failed(e)));
  return result;
}

/** The last requests of a transaction. It commits with them, so a tab that is closed right behind them has stored it. */
export async function last<T>(transaction: { commit(): void }, requests: Promise<T>[]): Promise<T[]> {
  const [results] = await Promise.all([Promise.all(requests), (async () => transaction.commit())()]);
  return results;
}

/** As the browser's own `put`, for what the user has just done. */
export async function put(db: IDBPDatabase, name: string, record: object): Promise<void> {
  await inTransaction(db.transaction([name], 'readwrite'), (transaction) =>
    last(transaction, [transaction.objectStore(name).put(record)]),
  );
}
