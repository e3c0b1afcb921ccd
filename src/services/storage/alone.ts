import type { IDBPTransaction } from 'idb';
import { hasEndedWhenLeft, openDatabase } from './page-left';

/**
 * Such work is done by one page at a time. A browser raises a database's version only when nobody else has it open: that
 * holds also where pages have no locks, for a page that is too busy to answer, and for one that was closed.
 */
export async function alone<T>(work: string, step: () => Promise<T>): Promise<T> {
  const name = `${work}-turn`;
  for (;;) {
    const found = await openDatabase(name);
    found.close();
    let raised: IDBPTransaction<unknown, string[], 'versionchange'> | undefined;
    const turn = await openDatabase(name, found.version + 1, {
      upgrade: (_db, _old, _new, transaction) => void (raised = transaction),
    }).catch((e: unknown) => {
      if ((e as Error).name !== 'VersionError' && !hasEndedWhenLeft(raised)) throw e;
    });
    try {
      // Else another page was faster.
      if (turn && raised) return await step();
    } finally {
      turn?.close();
    }
  }
}
