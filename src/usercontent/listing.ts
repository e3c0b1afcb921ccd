import type { StoredKey } from '../platform/stored-keys';
import { Subject, type Observable } from 'rxjs';
import type { StoredValues } from '../platform/values';
import type { CategoryKey } from '../services/content-address';
import type { RecordStorage } from '../services/storage/record-storage';
import { StoredChoice } from '../services/stored-choice';
import type { UserContentUpdate } from '../services/user-content';
import { datePages, type DatePage } from './date-pages';
import type { DatedRecords, LatestUserContentEntry, UserContentListingEntry } from './storage/records';

/** The oldest or the newest first. */
export type DateOrder = 'dateAsc' | 'dateDesc';

/** One module by its id, or a list of them. */
export type Modules = number | readonly { id: number }[];

export const moduleIds = (modules: Modules): number[] =>
  typeof modules === 'number' ? [modules] : modules.map(({ id }) => id);

/** What the lists and the home dashboard ask of highlights, annotations, bookmarks and history alike. */
export abstract class UserContentListing {
  readonly userContentUpdated = new Subject<UserContentUpdate>();
  readonly userContentUpdated$ = this.userContentUpdated.asObservable();
  readonly sortingMode$: Observable<DateOrder>;
  private readonly sorting: StoredChoice<DateOrder>;

  constructor(
    private readonly storage: RecordStorage,
    private readonly list: DatedRecords,
    values: StoredValues,
    sortingModeKey: StoredKey,
  ) {
    this.sorting = new StoredChoice<DateOrder>(values, sortingModeKey, 'dateDesc');
    this.sortingMode$ = this.sorting.value$;
  }

  protected abstract removeModules(category: CategoryKey, moduleIds: number[]): Promise<void>;

  /** Calls the step that fits this machine with the opened storage; without steps it only starts the opening. */
  platformCheck: RecordStorage['check'] = (sqliteStep, objectStep) => {
    if (!sqliteStep && !objectStep) this.list.prepare?.().catch((e: unknown) => console.error(e));
    return this.storage.check(sqliteStep, objectStep);
  };

  get sortingMode(): DateOrder {
    return this.sorting.value;
  }

  set sortingMode(mode: DateOrder) {
    this.sorting.value = mode;
  }

  /** Stores the calendar dates of the present time zone. Lists see to it themselves. */
  updateDate(): Promise<void> {
    return this.list.renewDates();
  }

  getCategories(): Promise<Set<CategoryKey>> {
    return this.list.categories();
  }

  /** The dates that have entries, in pages. Direction 1 begins with the oldest. */
  async getDates(categories: Set<CategoryKey>, direction: 1 | -1): Promise<DatePage[]> {
    return datePages(await this.list.countDates(categories), direction);
  }

  /** The entries of a page, the earlier date first; in no order. */
  getListing(categories: Set<CategoryKey>, fromDate: string, toDate: string): Promise<UserContentListingEntry[]> {
    return this.list.listing(categories, fromDate, toDate);
  }

  async deleteDate(categories: Set<CategoryKey>, date: string): Promise<void> {
    await this.list.removeDate(categories, date);
    this.userContentUpdated.next({ category: [...categories] });
  }

  async deleteByCategoryModule(category: CategoryKey, modules: Modules): Promise<void> {
    const ids = moduleIds(modules);
    await this.removeModules(category, ids);
    this.userContentUpdated.next({ category: [category], moduleId: ids });
  }

  protected latest(): Promise<LatestUserContentEntry[]> {
    return this.list.latest();
  }

  protected async deleteAll(): Promise<void> {
    await this.list.removeAll();
    this.userContentUpdated.next({});
  }
}
