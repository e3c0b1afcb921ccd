import type { IDBPDatabase } from 'idb';
import type { ObjectDatabase } from './object-database';
import type { Layout, SqliteDatabase, SqliteUpgrade } from './sqlite';

/** The form that records have in the apps. */
export interface SqliteForm {
  /** The shared connection; a new one after it was closed. */
  open(): Promise<SqliteDatabase>;
  /** Whether `setUp` would change nothing: nobody has to wait for its transaction then. */
  isSetUp(layout: Layout, db: SqliteDatabase): boolean | Promise<boolean>;
  /** Makes missing tables and brings older ones up to date, in one transaction. */
  setUp(db: SqliteUpgrade): Promise<void>;
}

/**
 * Where a service keeps its records: an SQLite file in the apps, an object database in the web edition. Opened on first
 * use; an opening that failed, or a connection closed since, is made again on the next call.
 */
export class RecordStorage {
  private ready?: Promise<SqliteDatabase>;

  constructor(
    private readonly sqlite: SqliteForm | undefined,
    private readonly objects: ObjectDatabase,
  ) {}

  /** Calls the step that fits this machine. Without steps it starts the opening and doesn't wait for it. */
  async check<T>(
    sqliteStep?: (db: SqliteDatabase) => Promise<T>,
    objectStep?: (db: IDBPDatabase) => Promise<T>,
  ): Promise<T | undefined> {
    if (!sqliteStep && !objectStep) {
      (this.sqlite ? this.database() : this.objects.open()).catch((e: unknown) => console.error(e));
      return undefined;
    }
    if (this.sqlite) return sqliteStep?.(await this.database());
    return objectStep && this.objects.use(objectStep);
  }

  private async database(): Promise<SqliteDatabase> {
    const before = this.ready;
    if (before) {
      const db = await before.catch(() => undefined);
      if (db?.isOpened()) return db;
      if (this.ready === before) this.ready = undefined;
    }
    return (this.ready ??= this.prepared());
  }

  private async prepared(): Promise<SqliteDatabase> {
    const form = this.sqlite!;
    const db = await form.open();
    if (!(await form.isSetUp(await db.firstLayout(), db))) await db.transaction((upgrade) => form.setUp(upgrade));
    return db;
  }
}
