import type { IDBPObjectStore } from 'idb';

type ReadableStore = Pick<IDBPObjectStore<unknown, any, any, any>, 'getAll' | 'keyPath'>;

/** All records in the order of their keys, so many at a time. Their keys are made of their fields. */
export async function* recordPieces(store: ReadableStore, size: number): AsyncGenerator<any[]> {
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
