import type { ObjectDatabase } from '../../services/storage/object-database';
import { RecordStorage, type SqliteForm } from '../../services/storage/record-storage';
import type { SqliteDatabase } from '../../services/storage/sqlite';
import type { UserContentService } from '../../services/user-content';

/** The tables of one kind of record in `user.db`. */
export type TableForm = Omit<SqliteForm, 'open'>;

export interface UserStorage {
  storage: RecordStorage;
  /** The way to the tables in `user.db`; absent in the web edition. */
  database?: () => Promise<SqliteDatabase>;
}

export function userStorage(
  userContentService: UserContentService,
  objects: ObjectDatabase,
  tables: TableForm,
): UserStorage {
  if (!userContentService.usesDatabase) return { storage: new RecordStorage(undefined, objects) };
  const storage = new RecordStorage({ open: () => userContentService.getDatabase(), ...tables }, objects);
  return { storage, database: async () => (await storage.check(async (db) => db))! };
}
