import { recordPieces } from '../../services/storage/record-pieces';
import type { IDBPDatabase, IDBPObjectStore, IDBPTransaction } from 'idb';

type Upgrading = IDBPTransaction<unknown, string[], 'versionchange'>;
type WritableStore = IDBPObjectStore<unknown, any, any, 'readwrite' | 'versionchange'>;

/** Makes a missing store, and gives an older one the indexes of today. An index is named by its fields. */
export function shapeStore(
  db: IDBPDatabase,
  transaction: Upgrading,
  name: string,
  keyPath: string | string[],
  indexes: string[],
): void {
  const store = db.objectStoreNames.contains(name)
    ? transaction.objectStore(name)
    : db.createObjectStore(name, { keyPath });
  for (const index of [...store.indexNames]) if (!indexes.includes(index)) store.deleteIndex(index);
  for (const index of indexes) {
    const fields = index.split(', ');
    if (!store.indexNames.contains(index)) store.createIndex(index, fields.length > 1 ? fields : index);
  }
}

/** Visits all records, some hundred at a time: a whole store can outgrow the memory. */
export async function eachRecord(store: WritableStore, visit: (record: any) => unknown) {
  for await (const records of recordPieces(store, 200)) {
    await Promise.all(records.map(async (record) => visit(record)));
  }
}

/** All keys that begin with these values: a list sorts behind every number and text. */
export function keysBelow(start: unknown[]): IDBKeyRange {
  return IDBKeyRange.bound(start, [...start, []]);
}
