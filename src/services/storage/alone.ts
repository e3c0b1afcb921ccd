import { openDB } from 'idb';

/**
 * Such work is done by one page at a time. A browser raises a database's version only when nobody else has it open: that
 * holds also where pages have no locks, for a page that is too busy to answer, and for one that was closed.
 */
export async function alone<T>(work: string, step: () => Promise<T>): Promise<T> {
  const name = `${work}-turn`;
  for (;;) {
    const found = await openDB(name);
    found.close();
    let raised = false;
    const turn = await openDB(name, found.version + 1, { upgrade: () => void (raised = true) }).catch((e: unknown) => {
      if ((e as Error).name !== 'VersionError') throw e;
    });
    try {
      // Else another page was faster.
      if (turn && raised) return await step();
    } finally {
      turn?.close();
    }
  }
}
