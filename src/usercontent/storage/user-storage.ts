import type { ObjectDatabase } from '../../services/storage/object-database';
import { RecordStorage } from '../../services/storage/record-storage';
import type { SqliteDatabase, SqliteUpgrade } from '../../services/storage/sqlite';
import type { UserContentService } from '../../services/user-content';

export interface UserStorage {
  storage: RecordStorage;
  /** The way to the tables in `user.db`; absent in the web edition. */
  database?: () => Promise<SqliteDatabase>;
}

export function userStorage(
  userContentService: UserContentService,
  objects: ObjectDatabase,
  setUp: (db: SqliteUpgrade) => Promise<void>,
): UserStorage {
  if (!userContentService.usesDatabase) return { storage: new RecordStorage(undefined, objects) };
  const storage = new RecordStorage({ open: () => userContentService.getDatabase(), setUp }, objects);
  return { storage, database: async () => (await storage.check(async (db) => db))! };
}
