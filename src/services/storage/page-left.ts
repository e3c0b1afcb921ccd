import { openDB, type IDBPDatabase, type OpenDBCallbacks, unwrap, wrap } from 'idb';

interface Transaction {
  readonly done: Promise<void>;
  abort(): void;
}

/**
 * A browser can keep a page that is left for the way back. Safari freezes its transactions with it, and nobody else gets
 * into those stores until the browser is closed. So what runs then is broken off, and nothing begins before the page is
 * shown again.
 */
const running = new Set<Transaction>();
const brokenOff = new WeakSet<Transaction>();
let left: 'closed' | 'kept' | undefined;
let shown: Promise<void> | undefined;
let showAgain = () => {};
let timesLeft = 0;

// Node has none.
globalThis.addEventListener?.('pagehide', ({ persisted }) => {
  left = persisted ? 'kept' : 'closed';
  // A page that is closed takes its transactions with it.
  if (!persisted) return;
  timesLeft++;
  shown = new Promise((resolve) => (showAgain = resolve));
  for (const transaction of running) if (abort(transaction)) brokenOff.add(transaction);
});
globalThis.addEventListener?.('pageshow', () => {
  left = shown = undefined;
  showAgain();
});

/** Whether the page is being closed, when a browser may store no more of it, or is kept for the way back. */
export const pageLeft = (): typeof left => left;

/** Comes last before a transaction begins. */
export const pageShown = async (): Promise<void> => shown;

/** Gives what throws once the page was left, for steps that belong together: others have gone on since. */
export function stayingHere(): () => void {
  const before = timesLeft;
  return () => {
    if (timesLeft !== before) throw new Error('The page was left meanwhile');
  };
}

/** Gives a connection all of whose transactions end when the page is left. */
export async function openDatabase(
  name: string,
  version?: number,
  { upgrade, ...callbacks }: OpenDBCallbacks<unknown> = {},
): Promise<IDBPDatabase> {
  const db = await openDB(name, version, {
    ...callbacks,
    upgrade: (...upgraded) => {
      endWhenLeft(upgraded[3]);
      upgrade?.(...upgraded);
    },
  });
  const connection = unwrap(db);
  const begin = connection.transaction.bind(connection);
  connection.transaction = (...asked) => {
    const transaction = begin(...asked);
    endWhenLeft(wrap(transaction));
    return transaction;
  };
  return db;
}

function endWhenLeft(transaction: Transaction): void {
  running.add(transaction);
  const ended = () => void running.delete(transaction);
  transaction.done.then(ended, ended);
}

/** Whether it has to be done again for that. */
export const hasEndedWhenLeft = (transaction?: Transaction): boolean => !!transaction && brokenOff.has(transaction);

/** False when it has ended already, or commits. */
export function abort(transaction: Pick<Transaction, 'abort'>): boolean {
  try {
    transaction.abort();
    return true;
  } catch {
    return false;
  }
}
