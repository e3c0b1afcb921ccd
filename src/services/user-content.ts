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
    if (!this.db) {
      const opening = SqliteDatabase.create(this.databases, 'user.db');
      this.db = opening;
      opening.catch(() => {
        if (this.db === opening) this.db = undefined;
      });
    }
    return this.db;
  }

  /** After the statements already called have run; the next `getDatabase` opens the file anew. */
  async closeDatabase(): Promise<void> {
    const db = await this.db?.catch(() => undefined);
    if (!db) return;
    await db.idle();
    await db.close();
    this.db = undefined;
  }

  /** All of the step or nothing, with every other service's statements waiting behind it. */
  async transaction<T>(step: (db: SqliteUpgrade) => Promise<T>): Promise<T> {
    return (await this.getDatabase()).transaction(step);
  }
}
