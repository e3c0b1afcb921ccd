import { computed, effect, inject, type Signal, signal, untracked, type WritableSignal } from '@angular/core';
import { type RecentSearch, wholeRanges } from '../../../services/recent-searches';
import { isSearchable, type SearchFlag, searchText } from '../../../services/search-text';
import { Dialogs } from '../../navigation/dialogs';
import { Screen } from '../../navigation/screen';
import { Texts } from '../../text.pipe';
import { Pager } from '../pager';
import type { FulltextSearchParams } from '../results/results-page';

/** To which a search can be limited. */
export interface SearchRange {
  /** May hold markup. Recent searches know their range by it. */
  title: string;
  /** Books, or whatever else the place that is searched is divided into. An empty list limits nothing. */
  books: (number | string)[];
}

/** The recent searches of a category, of the notes, or of the home screen. */
interface RecentSearchStore {
  getRecentSearches(): RecentSearch[];
  saveRecentSearch(search: RecentSearch): void;
  deleteRecentSearch(position: number): void;
  clearAllRecentSearch(): void;
}

/** What a search form needs of its page. */
interface Searched<Range extends SearchRange> {
  /** The first one is the whole. Without others there is no choice. */
  ranges: Signal<readonly Range[]>;
  /** Key of the notice that says why nothing can be searched now. */
  obstacle?: () => string | undefined | Promise<string | undefined>;
  /** Under which the screen keeps the text. */
  textKey?: 'searchInputValue';
  /** Opens the results. */
  open: (search: FulltextSearchParams, range: Range) => Promise<void>;
}

/** A full-text search as it is typed: its text, range and options, and those made before. */
export class FulltextSearch<Range extends SearchRange = SearchRange> {
  private readonly screen = inject(Screen);
  private readonly dialogs = inject(Dialogs);
  private readonly texts = inject(Texts);

  readonly searchContentInputValue: WritableSignal<string>;
  readonly exactPhrase = signal<boolean>(this.screen.params['exactPhrase'] ?? false);
  readonly partOfWord = signal<boolean>(this.screen.params['partOfWord'] ?? false);
  readonly bookFilters: Signal<readonly Range[]>;
  private readonly position = signal<number>(this.screen.params['bookFilter'] ?? 0);
  /** Position of the chosen range; another module may have fewer. */
  readonly bookFilter = computed(() => (this.bookFilters()[this.position()] ? this.position() : 0));

  private readonly textKey;
  private readonly stored = signal<readonly RecentSearch[]>([]);
  /** Those whose range is offered. */
  readonly recentSearches = computed(() => {
    const titles = new Set(this.bookFilters().map(({ title }) => title));
    return this.stored().filter(({ bookRange }) => titles.has(bookRange) || wholeRanges.has(bookRange));
  });
  readonly searchPager = new Pager<RecentSearch>();
  private searching?: Promise<void>;

  constructor(
    /** Without one, searches aren't kept. */
    private readonly store: RecentSearchStore | undefined,
    private readonly searched: Searched<Range>,
  ) {
    this.textKey = searched.textKey ?? 'searchContentInputValue';
    this.searchContentInputValue = signal(this.screen.params[this.textKey] ?? '');
    this.bookFilters = searched.ranges;
    this.refreshRecentSearch();
    effect(() => {
      this.searchPager.entries = this.recentSearches();
      untracked(() => this.searchPager.goToPage(1, 1));
    });
  }

  /** Changes the form, and keeps it for the next start. */
  change(changes: { text?: string; bookFilter?: number; exactPhrase?: boolean; partOfWord?: boolean }): void {
    if (changes.text !== undefined) this.searchContentInputValue.set(changes.text);
    if (changes.bookFilter !== undefined) this.position.set(changes.bookFilter);
    if (changes.exactPhrase !== undefined) this.exactPhrase.set(changes.exactPhrase);
    if (changes.partOfWord !== undefined) this.partOfWord.set(changes.partOfWord);
    this.screen.save({
      [this.textKey]: this.searchContentInputValue(),
      // Its ranges may not be there yet.
      bookFilter: this.position(),
      exactPhrase: this.exactPhrase(),
      partOfWord: this.partOfWord(),
    });
  }

  /** The second tap of a double one counts for nothing. */
  searchFulltext(): Promise<void> {
    this.searching ??= this.start().finally(() => (this.searching = undefined));
    return this.searching;
  }

  /** Makes a search of before again. */
  async loadSearch({ searchQuery, bookRange, exactPhrase, partOfWord }: RecentSearch): Promise<void> {
    const position = this.bookFilters().findIndex(({ title }) => title === bookRange);
    this.change({ text: searchQuery, bookFilter: Math.max(position, 0), exactPhrase, partOfWord });
    await this.searchFulltext();
  }

  deleteSearch(search: RecentSearch): void {
    // Another window may have searched meanwhile.
    const position = this.store?.getRecentSearches().findIndex((one) => JSON.stringify(one) === JSON.stringify(search));
    if (position !== undefined && position >= 0) this.store?.deleteRecentSearch(position);
    this.refreshRecentSearch();
  }

  async clearAllRecent(): Promise<void> {
    if (!(await this.dialogs.confirmDelete(this.texts.get('ADVANCED_DELETE_ALL_QUERIES')))) return;
    this.store?.clearAllRecentSearch();
    this.refreshRecentSearch();
  }

  private async start(): Promise<void> {
    const obstacle = await this.searched.obstacle?.();
    if (obstacle) return this.dialogs.notice(this.texts.get(obstacle), 3000);
    const typed = this.searchContentInputValue();
    // Of a longer text the field has taken the beginning, perhaps with half a word at its end.
    const searchQuery = searchText(typed.length < 1000 ? typed : typed.replace(/\s\S*$/, ''));
    this.change({ text: searchQuery });
    if (!isSearchable(searchQuery)) {
      return this.dialogs.notice(this.texts.get('GENERAL_SEARCH_MORE_THAN_TWO'), 3000);
    }
    const range = this.bookFilters()[this.bookFilter()];
    const [exactPhrase, partOfWord] = [this.exactPhrase(), this.partOfWord()];
    this.store?.saveRecentSearch({ searchQuery, bookRange: range.title, exactPhrase, partOfWord });
    this.refreshRecentSearch();
    const searchFlags: SearchFlag[] = [...(exactPhrase ? ['E' as const] : []), ...(partOfWord ? ['P' as const] : [])];
    await this.searched.open({ searchQuery, searchFlags }, range);
  }

  private refreshRecentSearch(): void {
    this.stored.set([...(this.store?.getRecentSearches() ?? [])]);
  }
}
