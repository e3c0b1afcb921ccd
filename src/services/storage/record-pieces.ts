import type { IDBPObjectStore } from 'idb';

type ReadableStore = Pick<IDBPObjectStore<unknown, any, any, any>, 'name' | 'getAll' | 'keyPath'>;

/** Browsers refuse answers of more than some hundred megabytes, and a note can have a whole one. */
const usualSize = (store: string): number => (store === 'notes' ? 100 : 2000);

/** Their keys are made of their fields. */
export function keyOf({ keyPath }: Pick<ReadableStore, 'keyPath'>): (record: any) => IDBValidKey {
  return (record) => (Array.isArray(keyPath) ? keyPath.map((field) => record[field]) : record[keyPath as string]);
}

/**
 * All records in the order of their keys, so many at a time. The next ones are on their way while somebody works
 * on these.
 */
export async function* recordPieces(store: ReadableStore, size = usualSize(store.name)): AsyncGenerator<any[]> {
  const key = keyOf(store);
  let coming = store.getAll(undefined, size);
  for (;;) {
    const records = await coming;
    const last = records.length < size;
    if (!last) {
      coming = store.getAll(IDBKeyRange.lowerBound(key(records.at(-1)), true), size);
      // Whoever stops before the end doesn't hear of it.
      coming.catch(() => {});
    }
    if (records.length) yield records;
    if (last) return;
  }
}
