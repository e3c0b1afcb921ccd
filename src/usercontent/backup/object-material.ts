/*
 * Reads the browser's IndexedDB databases into a backup and gives the merging code access to
 * change them. Each change runs in one read-write transaction per database, and the steps handed
 * in get functions bound to that transaction, so they may wait for nothing but its requests. While
 * records are read, their times are kept in memory, and a later change uses them again if counts
 * show that the store is still the same. What merging remembers of the notes goes to a second
 * database, which is written once the step on the notes has ended.
 */
import { unwrap, type IDBPObjectStore, type IDBPTransaction } from 'idb';
import type { CategoryKey } from '../../services/content-address';
import { inTransaction } from '../../services/storage/object-database';
import { openDatabase, stayingHere } from '../../services/storage/page-left';
import { recordPieces } from '../../services/storage/record-pieces';
import type { EntryList } from '../storage/entries';
import { placeKey, type Done, type Material, type OpenEntries, type OpenNotes, type OpenPlaced } from './material';
import type { SharedVersion } from './note-versions';
import type { KnownNote } from './row-rules';
import {
  emptyBackup,
  entryLists,
  placedLists,
  type ChangeTimes,
  type NoteRecords,
  type PlacedList,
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
  const db = await openDatabase(database);
  try {
    // The transaction spans all stores of the database, so a step can move between them and still
    // see one state. Strict durability asks the browser to report the end only once the data has
    // reached the disk.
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

/** Everything that the browser's databases hold, each record as it is. */
export async function readObjects(): Promise<UserDataBackup> {
  const backup = emptyBackup();
  const list = async (database: string, take: (store: string, records: any[]) => void) =>
    within(database, 'readonly', async (transaction) => {
      // The stores of one database are read one after the other in the same transaction and
      // therefore fit together. Between databases there is no such bond, as each has its own
      // transaction.
      for (const store of transaction.objectStoreNames) take(store, await allOf(transaction, store));
    });
  await Promise.all([
    ...placedLists.map((name) => list(name, (store, records) => (backup[name][store as CategoryKey] = records))),
    ...entryLists.map((name) => list(name, (_store, records) => (backup[name] = records))),
    list('notes', (store, records) => {
      // A store for which the empty backup has no field is read but left out.
      if (store in backup.notes) backup.notes[store as keyof NoteRecords] = records;
    }),
  ]);
  return backup;
}

const settled = (request: IDBRequest): Promise<unknown> =>
  new Promise((resolve, reject) => {
    request.onsuccess = resolve;
    request.onerror = () => reject(request.error ?? new Error('A record was refused'));
  });

/**
 * A promise for each of many records would take longer than writing them. While the browser writes some, the next are
 * made ready.
 */
async function write(store: WritableStore, records: object[], done: Done = () => {}): Promise<void> {
  // The wrapped store of `idb` would make a promise for each `put`; the plain one returns bare
  // requests.
  const plain: IDBObjectStore = unwrap(store);
  let before: Promise<unknown> | undefined;
  // 4500 records go out as batches of 2000, 2000 and 500. An empty list skips the loop, so a batch
  // has at least one request and `at(-1)` finds it.
  for (let start = 0; start < records.length; start += pieceSize) {
    const requests = records.slice(start, start + pieceSize).map((record) => plain.put(record));
    // Listening to the last request is enough: requests of a transaction run in order, and an
    // earlier one that fails aborts the transaction, which makes those still waiting fail too.
    const writing = settled(requests.at(-1)!);
    // This batch can fail while the previous one is still awaited. The empty handler keeps that
    // from counting as an unhandled rejection; the failure itself still surfaces where `before` is
    // awaited.
    writing.catch(() => {});
    await before;
    before = writing;
    // Progress runs ahead of the disk: this batch has been requested, but only the one before it
    // is known to be written.
    done(requests.length);
  }
  await before;
}

/**
 * What merging remembers of the notes has a database of its own: theirs is one that earlier releases can open. Changes are
 * stored behind those of the notes; without any, everything is forgotten.
 */
async function withVersions(
  check: () => void,
  step: (remembered: SharedVersion[], remember: (changes?: SharedVersion[]) => void) => Promise<void>,
): Promise<void> {
  // A database opened without a version gets version 1. Asking for 2 makes the upgrade run for
  // such an empty one as well as for one that doesn't exist yet.
  const db = await openDatabase('noteversions', 2, {
    upgrade(made) {
      // Whoever sets all databases aside can have made an empty one.
      made.createObjectStore('versions', { keyPath: 'id' });
    },
  });
  try {
    const changes: (SharedVersion[] | undefined)[] = [];
    // `remember` only collects. If the step fails, the transaction below is never opened and the
    // remembered versions stay as they were.
    await step(await db.getAll('versions'), (versions) => void changes.push(versions));
    await inTransaction(db.transaction(['versions'], 'readwrite', { durability: 'strict' }), async (transaction) => {
      // The step may have taken long, so whether this page may still write is asked again.
      check();
      const store = transaction.objectStore('versions');
      // The order counts: overwriting gives `[undefined, versions]`, which first empties the store
      // and then fills it. The other way round nothing would be left.
      for (const versions of changes) await (versions ? write(store, versions) : store.clear());
    });
  } finally {
    db.close();
  }
}

/** The times of a store's records, and how many of them are later than the beginning. */
interface Seen {
  times: Map<string, KnownNote | ChangeTimes>;
  later: number;
}

/** The browser's databases, each changed in a transaction of its own. */
export class ObjectMaterial implements Material {
  /**
   * In seconds, like the records' timestamps, so that the two can be compared directly.
   */
  private readonly begin = Date.now() / 1000;
  private readonly seen = new Map<string, Seen>();
  /** Another page undoes what this one has begun when it was left. */
  private readonly check = stayingHere();

  /** Keeps of the records what the rules ask for. */
  readonly see = (database: string, store: string, records: any[]): void => {
    const place = `${database} ${store}`;
    const seen = this.seen.get(place) ?? { times: new Map(), later: 0 };
    this.seen.set(place, seen);
    // Records of the placed lists are known by their place, the others by their id. The database
    // has the name of its list.
    const listed = placedLists.find((list) => list === database);
    const keyOf = listed ? placeKey(listed, store as CategoryKey) : ({ id }: any) => id as string;
    for (const record of records) {
      const { timestamp, deleted } = record;
      const isNote = store === 'notes';
      const known = isNote
        ? { id: record.id, category: record.category, title: record.title, scroll: record.scroll }
        : {};
      seen.times.set(keyOf(record), { ...known, timestamp, deleted });
      // A missing time compares as false, so records without one are not counted as later.
      if (timestamp >= this.begin || deleted >= this.begin) seen.later++;
    }
  };

  placed(list: PlacedList, step: (records: OpenPlaced) => Promise<void>): Promise<void> {
    return this.change(list, (transaction) =>
      step({
        known: (category) => this.times(transaction, category),
        clear: (category) => transaction.objectStore(category).clear(),
        write: (category, records, done) => write(transaction.objectStore(category), records, done),
      }),
    );
  }

  entries(list: EntryList, step: (records: OpenEntries) => Promise<void>): Promise<void> {
    return this.change(list, (transaction) => {
      const store = transaction.objectStore(list);
      return step({
        known: () => this.times(transaction, list),
        clear: () => store.clear(),
        write: (entries, done) => write(store, entries, done),
      });
    });
  }

  notes(step: (records: OpenNotes) => Promise<void>): Promise<void> {
    // The versions are opened and read before the transaction on the notes begins. Waiting for
    // another database inside it would leave it without requests, and the browser would then
    // commit it.
    return withVersions(this.check, (remembered, remember) =>
      this.change('notes', async (transaction) => {
        const [categories, notes] = ['categories', 'notes'].map((store) => transaction.objectStore(store));
        let versions = remembered;
        // One release kept them beside the notes.
        if (!versions.length && transaction.objectStoreNames.contains('versions')) {
          versions = await allOf(transaction, 'versions');
          remember(versions);
        }
        await step({
          versions: async () => versions,
          read: (id) => notes.get(id),
          known: async () => ({
            versions,
            categories: await allOf(transaction, 'categories'),
            notes: [...(await this.times(transaction, 'notes')).values()] as KnownNote[],
          }),
          clear: async () => {
            await categories.clear();
            await notes.clear();
            remember();
          },
          write: async (records, done) => {
            await write(categories, records.categories);
            await write(notes, records.notes, done);
            remember(records.versions);
          },
        });
      }),
    );
  }

  private change(database: string, step: (transaction: Transaction<'readwrite'>) => Promise<void>): Promise<void> {
    return within(database, 'readwrite', async (transaction) => {
      // Asked before the step makes its first request, so a page that may no longer write has
      // changed nothing yet.
      this.check();
      await step(transaction);
    });
  }

  /** As they were seen, unless the store was cleared or another window has changed something since. */
  private async times(transaction: Transaction<'readwrite'>, name: string): Promise<Seen['times']> {
    const database = transaction.db.name;
    const store = transaction.objectStore(name);
    const place = `${database} ${name}`;
    const seen = this.seen.get(place);
    const indexes = ['timestamp', 'deleted'].filter((index) => store.indexNames.contains(index));
    // Without both indexes later changes can't be counted cheaply, and the whole store is read.
    if (seen && indexes.length === 2) {
      const since = IDBKeyRange.lowerBound(this.begin);
      const [count, ...later] = await Promise.all([
        store.count(),
        ...indexes.map((index) => store.index(index).count(since)),
      ]);
      // Say 3 records were seen, one of them changed since the beginning. Counts of 3 in all and 1
      // later one let the times be used again. A record added elsewhere makes it 4, and one
      // changed elsewhere makes it 2 later ones; both lead to a new reading.
      if (count === seen.times.size && later[0] + later[1] === seen.later) return seen.times;
    }
    this.seen.delete(place);
    for await (const records of recordPieces(store)) this.see(database, name, records);
    // If the store yields no pieces, `see` was never called and there is no entry, hence the empty
    // map.
    return this.seen.get(place)?.times ?? new Map();
  }
}
