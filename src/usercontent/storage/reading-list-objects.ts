/*
 * Keeps the reading list in one object store, where a removed entry stays as an emptied record
 * under its id. Opening an old database first separates the list from the visits once stored with
 * it; `waiting` then hands those visits out and `release` deletes them. Queries go through indexes
 * over category, module and place or over time. The list deals in chapters or similar units, so
 * lookups match any verse and results leave the verse out.
 */
import { makeContentParams, type CategoryKey, type ContentParams } from '../../services/content-address';
import { last, ObjectDatabase } from '../../services/storage/object-database';
import { distinctIds } from '../user-content-id';
import { listPageSize, type NewEntry, type ReadingList, type ReadingListEntry } from './entries';
import { entryIndexes, ObjectEntries, removedEntry } from './entries-objects';
import { eachRecord, keysBelow, shapeStore } from './object-stores';
import { unitPlace } from './place';
import type { LatestUserContentEntry } from './records';

/**
 * Before version 4 the store held the history too, told apart by a type: 0 in the reading list, 1 in the history. Such
 * a visit waits here in the shape of a removed entry, but for its place, until the history has stored it.
 */
export const readingListDatabase = () =>
  new ObjectDatabase('read', 5, async (db, oldVersion, transaction) => {
    shapeStore(db, transaction, 'read', 'id', entryIndexes);
    // A new store has nothing to convert, and from version 4 on the two lists are already apart.
    if (oldVersion === 0 || oldVersion > 3) return;
    const store = transaction.objectStore('read');
    const newId = distinctIds();
    await eachRecord(store, async ({ type, ...old }) => {
      // Rewritten records have lost their type, so one that the walk meets again under its new id
      // is left alone.
      if (type !== 0 && type !== 1) return;
      // Version 3 brought removed entries, and ids that no other device has.
      const entry = oldVersion < 3 ? { ...old, id: newId(old.timestamp * 1000), deleted: 0 } : old;
      const { category, moduleId, contentParams, deleted } = entry;
      // A removed entry does not keep its category and module, so a waiting visit carries them
      // inside its place: module 5 and place [12, "en"] in songs give ["songs", 5, 12, "en"].
      const place = [category, moduleId, ...contentParams.slice(0, 2)];
      // A removed entry of either type keeps its own time of removal. It gets no waiting place, so
      // the history does not take it over.
      if (deleted) await store.put({ ...removedEntry(entry), deleted });
      else await store.put(type === 0 ? entry : { ...removedEntry(entry), contentParams: place });
      // The id is the key, so the put under a new id made a second record and the old one has to
      // go.
      if (entry.id !== old.id) await store.delete(old.id);
    });
  });

export class ObjectReadingList extends ObjectEntries implements ReadingList {
  constructor(objects: ObjectDatabase) {
    super('read', objects);
  }

  async count(categories: Set<CategoryKey>): Promise<number> {
    const counts = await this.read(categories, (transaction) =>
      Promise.all([...categories].map((category) => this.index(transaction, category).count(this.range(category)))),
    );
    return counts.reduce((sum, count) => sum + count, 0);
  }

  /**
   * Walks the time index, oldest first for a positive direction and newest first otherwise. Pages
   * count from 0.
   */
  page(categories: Set<CategoryKey>, direction: number, page: number): Promise<ReadingListEntry[]> {
    return this.read(categories, async (transaction) => {
      const found: ReadingListEntry[] = [];
      const index = transaction.objectStore('read').index('timestamp');
      // The bound itself is excluded, so records with the time 0 do not appear.
      let cursor = await index.openCursor(IDBKeyRange.lowerBound(0, true), direction > 0 ? 'next' : 'prev');
      for (let skip = listPageSize * page; cursor && found.length < listPageSize; cursor = await cursor.continue()) {
        const { id, category } = cursor.value;
        // Entries of other categories do not use up `skip`. With `skip` at 2, two matching entries
        // are passed over and the third is the first one taken.
        if (categories.has(category) && skip-- <= 0) found.push({ id, ...this.entry(category, cursor.value) });
      }
      return found;
    });
  }

  has(category: CategoryKey, moduleId: number, contentParams: ContentParams): Promise<boolean> {
    return this.read([category], async (transaction) => {
      const index = transaction.objectStore('read').index('category, moduleId, contentParams');
      return (await index.getKey(at(category, moduleId, contentParams))) !== undefined;
    });
  }

  /**
   * Finding and emptying share one write transaction, so no other write can come between. One
   * entry is removed even if several verses of the place are listed.
   */
  async removeOne(category: CategoryKey, moduleId: number, contentParams: ContentParams): Promise<void> {
    await this.objects.write('read', async (transaction) => {
      const store = transaction.objectStore('read');
      const index = store.index('category, moduleId, contentParams');
      const record = await index.get(at(category, moduleId, contentParams));
      if (!record) throw new Error('Not in the reading list');
      await last(transaction, [store.put(removedEntry(record))]);
    });
  }

  /**
   * An unknown id is passed over silently, whereas `removeOne` throws. The category is not needed,
   * as one store holds them all.
   */
  async removeById(_category: CategoryKey, id: string): Promise<void> {
    await this.objects.write('read', async (transaction) => {
      const store = transaction.objectStore('read');
      const record = await store.get(id);
      if (record) await last(transaction, [store.put(removedEntry(record))]);
    });
  }

  /** Visits of an older version that the history has still to take over. */
  async waiting(): Promise<NewEntry[]> {
    // Removed entries share the category "" and the module 0. The open lower bound leaves out
    // those with an empty place; the upper one lies behind every place that begins with a category
    // name, because lists sort after texts.
    const waiting = IDBKeyRange.bound(['', 0, []], ['', 0, [[]]], true);
    const records: any[] = await this.objects.read('read', (transaction) =>
      transaction.objectStore('read').index('category, moduleId, contentParams').getAll(waiting),
    );
    return records.map(({ id, contentParams: [category, moduleId, first, second] }) => ({
      id,
      category,
      moduleId,
      contentParams: makeContentParams(category, first, second)!,
    }));
  }

  /**
   * Deletes the records outright, so it must follow their storing in the history, or the visits
   * are lost.
   */
  async release(visits: NewEntry[]): Promise<void> {
    await this.objects.write('read', (transaction) =>
      Promise.all(visits.map(({ id }) => transaction.objectStore('read').delete(id))),
    );
  }

  protected override entry(category: CategoryKey, record: any): LatestUserContentEntry {
    return super.entry(category, { ...record, contentParams: record.contentParams.slice(0, 2) });
  }
}

/** All entries of a place, whatever their verse. */
function at(category: CategoryKey, moduleId: number, contentParams: ContentParams): IDBKeyRange {
  // For the place [3, 4] the bounds are [3, 4] and [3, 4, []], which take in [3, 4] and [3, 4, 16]
  // but not [3, 5].
  const { lower, upper } = keysBelow(unitPlace(category, contentParams));
  return IDBKeyRange.bound([category, moduleId, lower], [category, moduleId, upper]);
}
