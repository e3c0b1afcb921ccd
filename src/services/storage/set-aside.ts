import { deleteDB, type IDBPDatabase, type IDBPObjectStore } from 'idb';
import { once } from '../once';
import { OtherWindows } from '../other-windows';
import { alone } from './alone';
import { now } from './change-time';
import { openDatabase, stayingHere } from './page-left';
import { keyOf, recordPieces } from './record-pieces';

/** The browser's databases that hold the user's material. */
export const userDatabases = [
  'annotations',
  'bookmarks',
  'highlights',
  'statistics',
  'lastread',
  'read',
  'history',
  'notes',
  'noteversions',
];

const name = 'setaside';

interface Piece {
  database: string;
  store: string;
  records: any[];
}

/** Gets all that is set aside, so that the change needn't read it again. */
export type See = (database: string, store: string, records: any[]) => void;

/**
 * Changes several databases of the user, each in transactions of its own, and yet all or nothing: what they held lies
 * aside until the end, and is put back after a failure, or by whichever page needs them next when this one was closed.
 */
export async function allOrNothing(change: () => Promise<void>, see: See = () => {}): Promise<void> {
  await alone(name, async () => {
    // What an earlier change has left aside still counts.
    await putBack();
    const check = stayingHere();
    try {
      await setAside(see);
    } catch (e) {
      // Nothing was changed yet; an unfinished copy counts for nothing.
      await deleteDB(name).catch((failure: unknown) => console.error(failure));
      throw e;
    }
    try {
      await change();
      // As long as the old material counts, the next page would put it back over all that is written from now on.
      await withAside((aside) => {
        check();
        return mark(aside);
      });
    } catch (e) {
      await putBack();
      throw e;
    }
    await deleteDB(name).catch((failure: unknown) => console.error(failure));
  });
}

let look: () => Promise<void>;
const lookAgain = () => void (look = once(undoInterrupted));
lookAgain();
const changing = new OtherWindows<''>(`${name} changing`, lookAgain);

/**
 * Comes before each use of the databases. While a page changes them all, the others wait for its end, which a closed
 * page has reached too. Fails as long as the old material can't be put back.
 */
export const unchanging = (): Promise<void> => look();

async function undoInterrupted(): Promise<void> {
  const known = await indexedDB.databases?.();
  if (!known || known.some((database) => database.name === name)) await alone(name, putBack);
}

async function withAside<T>(work: (db: IDBPDatabase) => Promise<T>): Promise<T> {
  const db = await openDatabase(name, 1, {
    upgrade(made) {
      made.createObjectStore('pieces', { autoIncrement: true }).createIndex('database', 'database');
      made.createObjectStore('complete');
    },
  });
  try {
    return await work(db);
  } finally {
    db.close();
  }
}

/** They exist already; without a version the browser gives them as they are. */
async function withDatabase<T>(database: string, work: (db: IDBPDatabase) => Promise<T>): Promise<T> {
  const db = await openDatabase(database);
  try {
    return await work(db);
  } finally {
    db.close();
  }
}

/** With the time at which the change has begun, while all of the old material lies aside; without one it counts no more. */
async function mark(db: IDBPDatabase, begin?: number): Promise<void> {
  const transaction = db.transaction('complete', 'readwrite', { durability: 'strict' });
  await (begin ? transaction.store.put(begin, 0) : transaction.store.clear());
  await transaction.done;
}

/** A store that opens a transaction for each piece that is read. */
function eachTime(db: IDBPDatabase, name: string) {
  const store = () => db.transaction(name).store;
  return { name, keyPath: store().keyPath, getAll: (range?: any, size?: number) => store().getAll(range, size) };
}

async function setAside(see: See): Promise<void> {
  const begin = now();
  await withAside(async (aside) => {
    changing.tell('');
    lookAgain();
    for (const database of userDatabases) {
      await withDatabase(database, async (db) => {
        for (const store of db.objectStoreNames) {
          // The transaction ends with each piece, since the other database is waited for.
          for await (const records of recordPieces(eachTime(db, store))) {
            const adding = aside.add('pieces', { database, store, records } satisfies Piece);
            see(database, store, records);
            await adding;
          }
        }
      });
    }
    await mark(aside, begin);
  });
}

/**
 * Can be broken off and done again at any moment. On a full disk nothing can be written before something was deleted,
 * and what hasn't changed is best left alone.
 */
async function putBack(): Promise<void> {
  await withAside(async (aside) => {
    const begin: unknown = await aside.get('complete', 0);
    if (!begin) return;
    // Another page may have stored something before it heard of the change.
    const stays = storedSince(begin);
    await onceRoom(async () => {
      await eachChanged(aside, stays, (store, key, present) => present.map((record) => store.delete(key(record))));
      await eachChanged(aside, stays, (store, _key, _present, old) => old.map((record) => store.put(record)));
    });
    await mark(aside);
  });
  await deleteDB(name);
}

/** Browsers give back the room of what was deleted after some seconds, and notice it when more is deleted. */
async function onceRoom(work: () => Promise<void>, seconds = 10): Promise<void> {
  try {
    await work();
  } catch (e) {
    if (!seconds || (e as Error).name !== 'QuotaExceededError') throw e;
    await new Promise((passed) => setTimeout(passed, 1000));
    await onceRoom(work, seconds - 1);
  }
}

type KeyOf = ReturnType<typeof keyOf>;
type ChangedStore = IDBPObjectStore<unknown, [string], string, 'readwrite'>;

/** No record's key is lower or higher. */
const [lowest, highest] = [-Infinity, [[]]];

/** Seconds in which every page has heard of a change. */
const hearing = 10;

/** What came in from elsewhere has other times. The last release kept no beginning. */
const storedSince =
  (begin: unknown) =>
  ({ timestamp, deleted }: any): boolean =>
    typeof begin === 'number' && [timestamp, deleted].some((time) => time >= begin && time < begin + hearing);

/** Visits the pieces that the databases don't hold as they lie aside, without the records that stay. */
async function eachChanged(
  aside: IDBPDatabase,
  stays: (record: any) => boolean,
  step: (store: ChangedStore, key: KeyOf, present: any[], old: any[]) => Promise<unknown>[],
): Promise<void> {
  for (const database of userDatabases) {
    await withDatabase(database, async (db) => {
      const visit = async (name: string, range: IDBKeyRange, records: any[]) => {
        const transaction = db.transaction(name, 'readwrite', { durability: 'strict' });
        const key = keyOf(transaction.store);
        const found = await transaction.store.getAll(range);
        const kept = new Set(found.filter(stays).map((record) => JSON.stringify(key(record))));
        const [present, old] = [found, records].map((list) =>
          list.filter((one) => !kept.has(JSON.stringify(key(one)))),
        );
        const isChanged = JSON.stringify(present) !== JSON.stringify(old);
        await Promise.all([...(isChanged ? step(transaction.store, key, present, old) : []), transaction.done]);
      };
      const ends = new Map<string, IDBValidKey>([...db.objectStoreNames].map((store) => [store, lowest]));
      // One at a time, since a browser may refuse to give them all at once.
      for (const key of await aside.getAllKeysFromIndex('pieces', 'database', database)) {
        const { store, records } = (await aside.get('pieces', key)) as Piece;
        const end = keyOf(db.transaction(store).store)(records.at(-1));
        await visit(store, IDBKeyRange.bound(ends.get(store), end, true), records);
        ends.set(store, end);
      }
      for (const [store, end] of ends) await visit(store, IDBKeyRange.bound(end, highest, true), []);
    });
  }
}
