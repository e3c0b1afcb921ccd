import type { StoredKey } from '../platform/stored-keys';
import { readJson, type StoredValues } from '../platform/values';

export interface RecentSearch {
  searchQuery: string;
  /** Title of the chosen range or filter. */
  bookRange: string;
  exactPhrase: boolean;
  partOfWord: boolean;
}

/** The newest full-text searches of one place, newest first. */
export class RecentSearches {
  private static readonly most = 100;

  constructor(
    private readonly values: StoredValues,
    private readonly storageKey: StoredKey,
  ) {}

  /** Read each time: other windows have the same list. */
  get(): RecentSearch[] {
    const stored = readJson<RecentSearch[]>(this.values, this.storageKey);
    // Earlier versions stored the text with the escapes of a pattern.
    const unescaped = (search: RecentSearch) => ({ ...search, searchQuery: search.searchQuery.replaceAll('\\', '') });
    return Array.isArray(stored) ? stored.map(unescaped) : [];
  }

  save(search: RecentSearch): void {
    this.keep([search, ...this.get()].slice(0, RecentSearches.most));
  }

  clear(): void {
    this.keep([]);
  }

  /** By its position in the whole list. */
  delete(position: number): void {
    this.keep(this.get().filter((_search, index) => index !== position));
  }

  private keep(list: RecentSearch[]): void {
    this.values.set(this.storageKey, JSON.stringify(list));
  }
}

/** What stands for the whole module in a stored `bookRange`: it is kept in the language that the interface then had. */
export const wholeRanges: ReadonlySet<string> = new Set([
  ...['Alle', 'All', 'Todo', 'Tout', 'Semua', 'Visos', 'Tudo', 'Все'],
  ...[
    'Wird geladen\u00a0…',
    'Loading...',
    'Cargando…',
    'Chargement…',
    'Memuat…',
    'Įkeliama…',
    'Carregando…',
    'Загрузка…',
  ],
]);
