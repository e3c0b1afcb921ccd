import type { IDBPObjectStore } from 'idb';

type ReadableStore = Pick<IDBPObjectStore<unknown, any, any, any>, 'name' | 'getAll' | 'keyPath'>;

/** Browsers refuse answers of more than some hundred megabytes, and a note can have a whole one. */
const usualSize = (store: string): number => (store === 'notes' ? 100 : 2000);

/** All records in the order of their keys, so many at a time. Their keys are made of their fields. */
export async function* recordPieces(store: ReadableStore, size = usualSize(store.name)): AsyncGenerator<any[]> {
  const { keyPath } = store;
  const keyOf = (record: any): IDBValidKey =>
    Array.isArray(keyPath) ? keyPath.map((field) => record[field]) : record[keyPath as string];
  let rest: IDBKeyRange | undefined;
  for (;;) {
    const records = await store.getAll(rest, size);
    if (records.length) yield records;
    if (records.length < size) return;
    rest = IDBKeyRange.lowerBound(keyOf(records.at(-1)), true);
  }
}
