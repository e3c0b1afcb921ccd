import { openDB, unwrap, type IDBPObjectStore, type IDBPTransaction } from 'idb';
import { categoryKeys } from '../../services/content-address';
import { inTransaction } from '../../services/storage/object-database';
import { recordPieces } from '../../services/storage/record-pieces';
import type { EntryList } from '../storage/entries';
import { type Done, type Material, type OpenEntries, type OpenNotes, type OpenPlaced } from './material';
import {
  entryLists,
  perCategory,
  placedLists,
  type ChangeTimes,
  type PlacedList,
  type PlacedRecord,
  type UserDataBackup,
} from './user-data-backup';

type Transaction<Mode extends IDBTransactionMode> = IDBPTransaction<unknown, string[], Mode>;
type WritableStore = IDBPObjectStore<unknown, string[], any, 'readwrite'>;

const pieceSize = 2000; // records

/** The databases exist: their services have opened them. */
async function within<T, Mode extends 'readonly' | 'readwrite'>(
  database: string,
  mode: Mode,
  step: (transaction: Transaction<Mode>) => Promise<T>,
): Promise<T> {
  const db = await openDB(database);
  try {
    return await inTransaction(db.transaction([...db.objectStoreNames], mode, { durability: 'strict' }), step);
  } finally {
    db.close();
  }
}

async function allOf(transaction: Transaction<any>, store: string): Promise<any[]> {
  const found: any[] = [];
  for await (const records of recordPieces(transaction.objectStore(store))) {
    for (const record of records) found.push(record);
  }
  return found;
}

async function timesOf(transaction: Transaction<any>, store: string, keyOf: (record: any) => string) {
  const known = new Map<string, ChangeTimes>();
  for await (const records of recordPieces(transaction.objectStore(store))) {
    for (const record of records) known.set(keyOf(record), { timestamp: record.timestamp, deleted: record.deleted });
  }
  return known;
}

/** Everything that the browser's databases hold, each record as it is. */
export async function readObjects(): Promise<UserDataBackup> {
  const backup: Record<string, unknown> = {};
  for (const list of placedLists) {
    backup[list] = await within(list, 'readonly', async (transaction) => {
      const records = perCategory<PlacedRecord[]>(() => []);
      for (const category of categoryKeys) records[category] = await allOf(transaction, category);
      return records;
    });
  }
  for (const list of entryLists) {
    backup[list] = await within(list, 'readonly', (transaction) => allOf(transaction, list));
  }
  backup['notes'] = await within('notes', 'readonly', async (transaction) => ({
    categories: await allOf(transaction, 'categories'),
    notes: await allOf(transaction, 'notes'),
  }));
  return backup as unknown as UserDataBackup;
}

/** A promise for each of many records would take longer than writing them. */
async function write(store: WritableStore, records: object[], done: Done = () => {}): Promise<void> {
  const plain: IDBObjectStore = unwrap(store);
  for (let start = 0; start < records.length; start += pieceSize) {
    const requests = records.slice(start, start + pieceSize).map((record) => plain.put(record));
    const last = requests.at(-1)!;
    await new Promise((resolve, reject) => {
      last.onsuccess = resolve;
      last.onerror = () => reject(last.error ?? new Error('A record was refused'));
    });
    done(requests.length);
  }
}

/** The browser's databases, each changed in a transaction of its own. */
export class ObjectMaterial implements Material {
  placed(list: PlacedList, step: (records: OpenPlaced) => Promise<void>): Promise<void> {
    return within(list, 'readwrite', (transaction) =>
      step({
        known: (category, keyOf) => timesOf(transaction, category, keyOf),
        clear: (category) => transaction.objectStore(category).clear(),
        write: (category, records, done) => write(transaction.objectStore(category), records, done),
      }),
    );
  }

  entries(list: EntryList, step: (records: OpenEntries) => Promise<void>): Promise<void> {
    return within(list, 'readwrite', (transaction) => {
      const store = transaction.objectStore(list);
      return step({
        known: () => timesOf(transaction, list, ({ id }) => id),
        clear: () => store.clear(),
        write: (entries, done) => write(store, entries, done),
      });
    });
  }

  notes(step: (records: OpenNotes) => Promise<void>): Promise<void> {
    return within('notes', 'readwrite', (transaction) => {
      const [categories, notes] = ['categories', 'notes'].map((store) => transaction.objectStore(store));
      return step({
        known: async () => ({
          categories: await allOf(transaction, 'categories'),
          notes: await allOf(transaction, 'notes'),
        }),
        clear: async () => {
          await categories.clear();
          await notes.clear();
        },
        write: async (records, done) => {
          await write(categories, records.categories);
          await write(notes, records.notes, done);
        },
      });
    });
  }
}
