/*
 * Keeps the entries of the reading list or of the history in one object store, which has the name
 * of the list. Adding and removing each run in one write transaction and afterwards report the
 * category and the times concerned through changed. What removal is to leave in the store is the
 * trace that removedEntry makes.
 */
import type { CategoryKey } from '../../services/content-address';
import { changeTime } from '../../services/storage/change-time';
import { last, type ObjectDatabase } from '../../services/storage/object-database';
import { localDateString } from '../../services/time';
import type { Entries, EntryList, NewEntry } from './entries';
import { entryPlace, placeParams } from './place';
import type { LatestUserContentEntry } from './records';
import { TimedRecords } from './timed-records';

/** The indexes of both lists. */
export const entryIndexes = [
  'timestamp',
  'deleted',
  'category, timestamp',
  'category, moduleId',
  'category, moduleId, contentParams',
];

/** What stays of a removed entry: it belongs to no category. */
export function removedEntry(record: { timestamp?: number }): object {
  // The empty category and the time 0 keep a trace out of the ranges that ask for entries of a
  // category. The id stays, because the record is spread first and nothing after it names one.
  const nowhere = { category: '', moduleId: 0, contentParams: [] };
  return { ...record, ...nowhere, timestamp: 0, deleted: changeTime(record.timestamp) };
}

/** One store for all categories. */
export class ObjectEntries extends TimedRecords implements Entries {
  constructor(
    protected readonly list: EntryList,
    objects: ObjectDatabase,
  ) {
    super(objects, true);
  }

  async add(entries: NewEntry[], milliseconds: number): Promise<void> {
    const timestamp = milliseconds / 1000;
    // Of the two lists, the history is the one listed by date, so the reading list stores none.
    const date = this.list === 'history' ? { date: localDateString(timestamp) } : {};
    await this.objects.write(this.list, async (transaction) => {
      const store = transaction.objectStore(this.list);
      const records = entries.map(({ id, category, moduleId, contentParams }) => ({
        id,
        category,
        timestamp,
        moduleId,
        contentParams: entryPlace(category, contentParams),
        deleted: 0,
        ...date,
      }));
      await last(
        transaction,
        records.map((record) => store.put(record)),
      );
    });
    // Reached only when the write has succeeded. Each entry reports the same time, but in its own
    // category.
    for (const { category } of entries) this.changed(category, [timestamp]);
  }

  async removeModules(category: CategoryKey, moduleIds: number[]): Promise<void> {
    const times = await this.objects.write(this.list, async (transaction) => {
      const index = transaction.objectStore(this.list).index('category, moduleId');
      // This index leads to live entries alone, as a trace has lost its category and module.
      return Promise.all(moduleIds.map((id) => this.removeRange(index, IDBKeyRange.only([category, id]))));
    });
    this.changed(category, times.flat());
  }

  protected entry(category: CategoryKey, { moduleId, contentParams, timestamp }: any): LatestUserContentEntry {
    return { category, moduleId, contentParams: placeParams(category, contentParams), timestamp };
  }

  protected removed(record: object): object {
    return removedEntry(record);
  }
}
