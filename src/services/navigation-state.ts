import type { Databases } from '../platform/databases';
import { ObjectDatabase, put } from './storage/object-database';
import { RecordStorage } from './storage/record-storage';
import { SqliteDatabase } from './storage/sqlite';
import { stackNames, tabs, type StackName } from './tabs';

/** One open screen: its page name, and its parameters with the state that it saves among them. */
export interface NavStackEntry {
  page: string;
  params: Record<string, any>;
}

/** The open screens of a tab, from its root to its top, by tab. */
export type NavStacks = Record<StackName, NavStackEntry[]>;

const defaultStack = (name: StackName): NavStackEntry[] => [
  { page: tabs.find((tab) => tab.key === name)!.root, params: {} },
];

/** A stack that can't be read counts as missing, so that only its own screens are lost. */
function usableStack(stored: unknown): NavStackEntry[] | undefined {
  const usable = (entry: unknown): entry is NavStackEntry => {
    const { page, params } = (entry ?? {}) as Partial<NavStackEntry>;
    return typeof page === 'string' && typeof params === 'object' && params !== null && !Array.isArray(params);
  };
  return Array.isArray(stored) && stored.every(usable) ? stored.map(withSoughtWords) : undefined;
}

/** Where the sought words stand, earlier versions kept patterns made of them, and beside these all that was found. */
function withSoughtWords(entry: NavStackEntry): NavStackEntry {
  const { searchQuery, searchQueryText, searchQueryBounds, ...params } = entry.params;
  if (!Array.isArray(searchQuery)) return entry;
  const terms = Array.isArray(searchQueryBounds) ? searchQueryBounds.map((bound) => String(bound?.text ?? '')) : [];
  const words = String(searchQueryText ?? terms.join(' ')).replaceAll('\\', '');
  const searchFlags = Array.isArray(params['searchFlags']) ? params['searchFlags'] : terms.length > 1 ? [] : ['E'];
  return { page: entry.page, params: { ...params, searchQuery: words, searchFlags, output: undefined } };
}

/** Keeps the screens that are open in seven of the tabs, so that a restart finds them again. */
export class StateService {
  navStacks = Object.fromEntries(stackNames.map((name) => [name, []])) as unknown as NavStacks;
  private readonly objects = new ObjectDatabase('state', 1, (db) => {
    db.createObjectStore('stacks', { keyPath: 'category' });
  });
  private readonly storage: RecordStorage;
  readonly platformCheck: RecordStorage['check'];

  constructor(databases: Databases) {
    this.storage = new RecordStorage(
      databases.available
        ? {
            open: () => openStacks(databases),
            isSetUp: (layout) => layout.has('stacks'),
            setUp: async (db) => {
              await db.query('CREATE TABLE IF NOT EXISTS stacks (category TEXT PRIMARY KEY, stack TEXT)');
            },
          }
        : undefined,
      this.objects,
    );
    this.platformCheck = this.storage.check.bind(this.storage);
  }

  async getSavedNavStack(name: StackName): Promise<NavStackEntry[]> {
    return (await this.stored()).get(name) ?? defaultStack(name);
  }

  async getSavedNavStacks(): Promise<NavStacks> {
    const stored = await this.stored();
    for (const name of stackNames) {
      const stack = stored.get(name);
      this.navStacks[name] = stack?.length ? stack : defaultStack(name);
    }
    return this.navStacks;
  }

  /** Stores a stack whole. */
  async saveNavStack(name: StackName, stack: NavStackEntry[]): Promise<void> {
    this.navStacks[name] = stack;
    // Taken now: the screens go on changing their parameters.
    const text = JSON.stringify(stack);
    await this.platformCheck(
      async (db) => {
        await db.query('REPLACE INTO stacks (category, stack) VALUES (?, ?)', [name, text]);
      },
      async (db) => {
        await put(db, 'stacks', { category: name, stack: JSON.parse(text) });
      },
    );
  }

  private async stored(): Promise<Map<string, NavStackEntry[] | undefined>> {
    const rows = await this.platformCheck<{ category: string; stack: unknown }[]>(
      async (db) =>
        (await db.all<{ category: string; stack: string }>('SELECT category, stack FROM stacks')).map((row) => ({
          ...row,
          stack: parsed(row.stack),
        })),
      () => this.objects.read('stacks', (transaction) => transaction.objectStore('stacks').getAll()),
    );
    return new Map(rows?.map(({ category, stack }) => [category, usableStack(stack)]));
  }
}

/** The file holds nothing but open screens: a damaged one is begun anew, or every later run would lose them. */
async function openStacks(databases: Databases): Promise<SqliteDatabase> {
  const name = 'state.db';
  let db: SqliteDatabase | undefined;
  try {
    db = await SqliteDatabase.create(databases, name);
    const [found] = await db.all('PRAGMA quick_check');
    if (found['quick_check'] === 'ok') return db;
  } catch (e) {
    if (!/malformed|not a database/.test(String(e))) throw e;
  }
  await db?.close();
  await SqliteDatabase.delete(databases, name);
  return SqliteDatabase.create(databases, name);
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
