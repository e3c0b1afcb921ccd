/*
 * Keeps the history in an object database and pages through the visits of chosen modules. recent
 * walks back in time through one category and picks out the modules on the way, since the range it
 * walks is bounded by category and time alone.
 */
import type { CategoryKey } from '../../services/content-address';
import { ObjectDatabase } from '../../services/storage/object-database';
import { recentPageSize, type Visits } from './entries';
import { entryIndexes, ObjectEntries } from './entries-objects';
import { shapeStore } from './object-stores';
import type { DatedRecords, LatestUserContentEntry } from './records';

export const historyDatabase = () =>
  new ObjectDatabase('history', 3, (db, _oldVersion, transaction) =>
    shapeStore(db, transaction, 'history', 'id', [...entryIndexes, 'deleted, date']),
  );

export class ObjectHistory extends ObjectEntries implements Visits, DatedRecords {
  constructor(objects: ObjectDatabase) {
    super('history', objects);
  }

  recent(category: CategoryKey, moduleIds: number[], offset: number): Promise<LatestUserContentEntry[]> {
    return this.read([category], async (transaction) => {
      const found: LatestUserContentEntry[] = [];
      // Visits stamped later than now come from a clock that was set back.
      const past = this.range(category, 0, Date.now() / 1000 + 0.001);
      let cursor = await this.index(transaction, category).openCursor(past, 'prev');
      for (let skip = offset; cursor && found.length < recentPageSize; cursor = await cursor.continue()) {
        // The offset counts matching visits alone. With 50, fifty of them go by while skip falls
        // to 0, and the next is the first to be taken.
        if (moduleIds.includes(cursor.value.moduleId) && skip-- <= 0) found.push(this.entry(category, cursor.value));
      }
      return found;
    });
  }
}
