import { Subject } from 'rxjs';
import type { Databases } from '../platform/databases';
import type { CategoryKey, ContentParams } from './content-address';
import { OtherWindows } from './other-windows';
import { SqliteDatabase, type SqliteUpgrade } from './storage/sqlite';

/** What changed in the user's material; an empty notice says that anything may have. */
export interface UserContentUpdate {
  category?: CategoryKey[];
  moduleId?: number[];
  contentParams?: ContentParams;
}

/** Owns the one connection to `user.db`, where the apps keep all of the user's own material. */
export class UserContentService {
  private db?: Promise<SqliteDatabase>;
  readonly userContentUpdated = new Subject<UserContentUpdate>();
  readonly userContentUpdated$ = this.userContentUpdated.asObservable();
  private readonly windows = new OtherWindows<void>('user content', () => this.userContentUpdated.next({}));

  constructor(private readonly databases: Databases) {}

  /** After a change of all the material at once; the other windows hear of it too. */
  allChanged(): void {
    this.userContentUpdated.next({});
    this.windows.tell();
  }

  /** False in the web edition, where each service keeps an object database of its own. */
  get usesDatabase(): boolean {
    return this.databases.available;
  }

  getDatabase(): Promise<SqliteDatabase> {
    return this.db ?? this.open();
  }

  /**
   * Closes `user.db` when the statements already called have run, and lets the step move its file. Whoever asks for the
   * database meanwhile waits, and gets the file that is there then.
   */
  async closeDatabase(step: () => Promise<void>): Promise<void> {
    const before = this.db;
    const change = async () => {
      const db = await before?.catch(() => undefined);
      await db?.idle();
      await db?.close();
      await step();
    };
    const changed = change();
    void this.open(changed);
    await changed;
  }

  /** All of the step or nothing, with every other service's statements waiting behind it. */
  async transaction<T>(step: (db: SqliteUpgrade) => Promise<T>): Promise<T> {
    return (await this.getDatabase()).transaction(step);
  }

  private open(free = Promise.resolve()): Promise<SqliteDatabase> {
    const opening = free.then(() => SqliteDatabase.create(this.databases, 'user.db'));
    this.db = opening;
    opening.catch(() => {
      if (this.db === opening) this.db = undefined;
    });
    return opening;
  }
}
