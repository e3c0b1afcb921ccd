import { deleteDB, openDB, type IDBPDatabase } from 'idb';
import { once } from '../once';
import { recordPieces } from './record-pieces';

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
];

const name = 'setaside';

interface Piece {
  database: string;
  store: string;
  records: unknown[];
}

/** Gets all that is set aside, so that the change needn't read it again. */
export type See = (database: string, store: string, records: any[]) => void;

/**
 * Changes several databases of the user, each in transactions of its own, and yet all or nothing: what they held lies
 * aside until the end, and is put back after a failure, or at the next start when the browser was closed meanwhile.
 */
export async function allOrNothing(change: () => Promise<void>, see: See = () => {}): Promise<void> {
  await undoInterrupted();
  await alone(async () => {
    try {
      await setAside(see);
    } catch (e) {
      // Nothing was changed yet; an unfinished copy counts for nothing.
      await deleteDB(name).catch((failure: unknown) => console.error(failure));
      throw e;
    }
    try {
      await change();
      // As long as the old material counts, the next start would put it back over all that is written from now on.
      await withAside((aside) => mark(aside, false));
    } catch (e) {
      await putBack();
      throw e;
    }
    await deleteDB(name).catch((failure: unknown) => console.error(failure));
  });
}

/** Before any of the databases is used. Fails as long as the old material can't be put back. */
export const undoInterrupted = once(async () => {
  const known = await indexedDB.databases?.();
  if (!known || known.some((database) => database.name === name)) await alone(putBack);
});

/** A page that starts while another one changes everything waits for its end, which a closed page has reached too. */
async function alone(work: () => Promise<void>): Promise<void> {
  const locks = (globalThis.navigator as Navigator | undefined)?.locks;
  if (locks) await locks.request(name, work);
  else await afterOthers(work);
}

/** Pages of a plain http address have no locks. They ask each other. */
async function afterOthers(work: () => Promise<void>): Promise<void> {
  const pages = new BroadcastChannel(name);
  const othersWork = () =>
    new Promise<boolean>((answer) => {
      pages.onmessage = ({ data }) => data === 'at work' && answer(true);
      pages.postMessage('anyone?');
      setTimeout(() => answer(false), 300);
    });
  while (await othersWork());
  pages.onmessage = ({ data }) => data === 'anyone?' && pages.postMessage('at work');
  await work().finally(() => pages.close());
}

async function withAside<T>(work: (db: IDBPDatabase) => Promise<T>): Promise<T> {
  const db = await openDB(name, 1, {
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
  const db = await openDB(database);
  try {
    return await work(db);
  } finally {
    db.close();
  }
}

async function mark(db: IDBPDatabase, complete: boolean): Promise<void> {
  const transaction = db.transaction('complete', 'readwrite', { durability: 'strict' });
  await (complete ? transaction.store.put(true, 0) : transaction.store.clear());
  await transaction.done;
}

/** A store that opens a transaction for each piece that is read. */
function eachTime(db: IDBPDatabase, name: string) {
  const store = () => db.transaction(name).store;
  return { name, keyPath: store().keyPath, getAll: (range?: any, size?: number) => store().getAll(range, size) };
}

async function setAside(see: See): Promise<void> {
  await withAside(async (aside) => {
    await aside.clear('pieces');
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
    await mark(aside, true);
  });
}

/** Can be broken off and done again at any moment. */
async function putBack(): Promise<void> {
  await withAside(async (aside) => {
    if (!(await aside.count('complete'))) return;
    for (const database of userDatabases) {
      const pieces: Piece[] = [];
      // One at a time, since a browser may refuse to give them all at once.
      for (const key of await aside.getAllKeysFromIndex('pieces', 'database', database)) {
        pieces.push(await aside.get('pieces', key));
      }
      await withDatabase(database, async (db) => {
        const stores = [...db.objectStoreNames];
        const transaction = db.transaction(stores, 'readwrite', { durability: 'strict' });
        for (const store of stores) void transaction.objectStore(store).clear();
        for (const { store, records } of pieces) {
          for (const record of records) void transaction.objectStore(store).put(record);
        }
        await transaction.done;
      });
    }
  });
  await withAside((aside) => mark(aside, false));
  await deleteDB(name);
}
