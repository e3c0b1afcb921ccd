/*
 * Decides where marks are stored: userStorage is offered both forms, and a database in its answer
 * means SQLite, otherwise the object database serves. For marks of verses it also connects the
 * object store, the list by date and the keeper of unsaved marks, so that the list hears of what
 * the other two write.
 */
import type { StoredValues } from '../../platform/values';
import type { CategoryKey } from '../../services/content-address';
import type { RecordStorage } from '../../services/storage/record-storage';
import type { UserContentService } from '../../services/user-content';
import { LastMarks } from './last-marks';
import { ObjectMarkList } from './mark-list-objects';
import { SqliteMarkList } from './mark-list-sqlite';
import type { MarkKind, Marks } from './marks';
import { markDatabase, ObjectMarks } from './marks-objects';
import { markTables, SqliteMarks } from './marks-sqlite';
import type { DatedRecords } from './records';
import { userStorage } from './user-storage';

export interface MarkStorage<Content> {
  storage: RecordStorage;
  marks: Marks<Content>;
}

/** The store of a kind of mark, in the form that this machine has. */
export function markStorage<Content extends object>(
  kind: MarkKind<Content>,
  userContentService: UserContentService,
): MarkStorage<Content> {
  const objects = markDatabase(kind);
  const { storage, database } = userStorage(userContentService, objects, markTables(kind));
  return { storage, marks: database ? new SqliteMarks(kind, database) : new ObjectMarks(kind, objects) };
}

/** The same for marks of verses, with their list by date. */
export function verseMarkStorage<Content extends object>(
  kind: MarkKind<Content>,
  userContentService: UserContentService,
  values: StoredValues,
): MarkStorage<Content> & { list: DatedRecords } {
  // The list needs the object database, which needs lastMarks, which in turn reports to the list.
  // The function breaks this circle by looking up the list only when it is called, so nothing may
  // be reported before the list is made.
  const changed = (category: CategoryKey, times: number[]) => list.changed(category, times);
  // The name must be the one that markDatabase gives the database, because bringIn skips unsaved
  // marks of other names.
  const lastMarks = new LastMarks(values, kind.name, changed);
  const objects = markDatabase(kind, lastMarks);
  const { storage, database } = userStorage(userContentService, objects, markTables(kind));
  if (database) {
    return { storage, marks: new SqliteMarks(kind, database), list: new SqliteMarkList(kind, database) };
  }
  const list = new ObjectMarkList(kind, objects);
  // This update names neither category nor times, so the list is told without them.
  userContentService.userContentUpdated$.subscribe(() => list.changed());
  return { storage, marks: new ObjectMarks(kind, objects, changed, lastMarks), list };
}
