import type { IDBPObjectStore } from 'idb';

type ReadableStore = Pick<IDBPObjectStore<unknown, any, any, any>, 'name' | 'getAll' | 'keyPath'>;

/** Browsers refuse answers of more than some hundred megabytes, and a note can have a whole one. */
const usualSize = (store: string): number => (store === 'notes' ? 100 : 2000);

/**
 * All records in the order of their keys, so many at a time. Their keys are made of their fields. The next ones are on
 * their way while somebody works on these.
 */
export async function* recordPieces(store: ReadableStore, size = usualSize(store.name)): AsyncGenerator<any[]> {
  const { keyPath } = store;
  const keyOf = (record: any): IDBValidKey =>
    Array.isArray(keyPath) ? keyPath.map((field) => record[field]) : record[keyPath as string];
  let coming = store.getAll(undefined, size);
  for (;;) {
    const records = await coming;
    const last = records.length < size;
    if (!last) {
      coming = store.getAll(IDBKeyRange.lowerBound(keyOf(records.at(-1)), true), size);
      // Whoever stops before the end doesn't hear of it.
      coming.catch(() => {});
    }
    if (records.length) yield records;
    if (last) return;
  }
}
