import type { IDBPDatabase } from 'idb';
import { changeTime } from './change-time';
import { inTransaction, last, type ObjectDatabase } from './object-database';
import { keyOf } from './record-pieces';

interface Times {
  timestamp?: number;
  deleted?: number;
}

const timesOf = (records: readonly Times[]): number[] =>
  records.flatMap(({ timestamp = 0, deleted = 0 }) => [timestamp, deleted]);

const latest = ({ timestamp = 0, deleted = 0 }: Times): number => Math.max(timestamp, deleted);

/**
 * Puts what the user has just done in the place of what was there, and gives the times of both. `changedAt` makes what a
 * record has of its time.
 */
export async function putChanges<T extends Times>(
  objects: ObjectDatabase,
  name: string,
  records: readonly T[],
  changedAt: (timestamp: number) => Times = (timestamp) => ({ timestamp }),
): Promise<number[]> {
  const [keys, before] = await objects.write(name, async (transaction) => {
    const store = transaction.objectStore(name);
    const keys = records.map(keyOf(store));
    const [before] = await last(transaction, [
      Promise.all(keys.map((key) => store.get(key))),
      Promise.all(records.map((record) => store.put(record))),
    ]);
    return [keys, before.map((record): Times => record ?? {})];
  });
  const outdone = keys
    .map((key, i) => ({ key, time: latest(before[i]), own: latest(records[i]) }))
    .filter(({ time, own }) => time >= own);
  // The clock was set back since then. This is told too late to ask first.
  const outdoing = outdone.length ? await outdo(objects, name, outdone, changedAt) : [];
  return [...timesOf([...records, ...before]), ...outdoing];
}

/**
 * What stands there now, perhaps by a change that came still later, gets a time behind the one of before. Gives these
 * times.
 */
function outdo(
  objects: ObjectDatabase,
  name: string,
  before: { key: IDBValidKey; time: number }[],
  changedAt: (timestamp: number) => Times,
): Promise<number[]> {
  return objects.write(name, (transaction) => {
    const store = transaction.objectStore(name);
    return Promise.all(
      before.map(async ({ key, time }) => {
        const record = await store.get(key);
        const later = changeTime(time, record?.timestamp, record?.deleted);
        // A restore may have taken it away.
        if (record) await store.put({ ...record, ...(record.deleted ? { deleted: later } : changedAt(later)) });
        return later;
      }),
    );
  });
}

/** For what was changed before, and couldn't be put: somebody may have changed it since. Gives the times of both. */
export function putEarlier<T extends Times>(db: IDBPDatabase, name: string, records: readonly T[]): Promise<number[]> {
  return inTransaction(db.transaction([name], 'readwrite'), async (transaction) => {
    const store = transaction.objectStore(name);
    const key = keyOf(store);
    const before = await Promise.all(
      records.map(async (record): Promise<Times> => (await store.get(key(record))) ?? {}),
    );
    const changed = records.filter((record, i) => latest(before[i]) < latest(record));
    await Promise.all(changed.map((record) => store.put(record)));
    return timesOf([...changed, ...before]);
  });
}
