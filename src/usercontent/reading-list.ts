/*
 * Manages the list of what was put aside to read, on SQLite where userStorage gives a database and
 * on an object database elsewhere. The service passes questions and changes to the chosen entries
 * object and sends a notice once a change has succeeded. The sorting mode is a saved choice of its
 * own and doesn't affect the order of a page. On the object database, platformCheck also starts
 * moving old visits to the history service.
 */
import { Subject, type Observable } from 'rxjs';
import type { StoredValues } from '../platform/values';
import { categoryKeys, type CategoryKey, type ContentParams } from '../services/content-address';
import { once } from '../services/once';
import type { RecordStorage } from '../services/storage/record-storage';
import { StoredChoice } from '../services/stored-choice';
import type { UserContentService, UserContentUpdate } from '../services/user-content';
import type { HistoryService } from './history';
import { type DateOrder, moduleIds, type Modules } from './listing';
import { listPageSize, type ReadingList, type ReadingListEntry } from './storage/entries';
import { entryTables } from './storage/entry-tables';
import { ObjectReadingList, readingListDatabase } from './storage/reading-list-objects';
import { SqliteReadingList } from './storage/reading-list-sqlite';
import type { LatestUserContentEntry } from './storage/records';
import { userStorage } from './storage/user-storage';
import { userContentId } from './user-content-id';

/** The reading list: what the user has put aside to read. */
export class ReadService {
  readonly userContentUpdated = new Subject<UserContentUpdate>();
  readonly userContentUpdated$ = this.userContentUpdated.asObservable();
  readonly sortingMode$: Observable<DateOrder>;
  private readonly sorting: StoredChoice<DateOrder>;
  private readonly storage: RecordStorage;
  private readonly entries: ReadingList;
  /**
   * The arrow looks up entries only when it is called. Fields are set up before the body of the
   * constructor runs, when entries doesn't exist yet.
   */
  private readonly moveVisits = once(() => this.movedVisits());

  constructor(
    userContentService: UserContentService,
    values: StoredValues,
    private readonly historyService: HistoryService,
  ) {
    // One object goes both to userStorage and to the list, so the storage that is checked is the
    // one the entries are read from.
    const objects = readingListDatabase();
    const { storage, database } = userStorage(userContentService, objects, entryTables);
    this.storage = storage;
    this.entries = database ? new SqliteReadingList(database) : new ObjectReadingList(objects);
    // The name is the key of the saved choice: under another name, a mode the user chose earlier
    // wouldn't be found.
    this.sorting = new StoredChoice<DateOrder>(values, 'savedReadSortingMode', 'dateDesc');
    this.sortingMode$ = this.sorting.value$;
  }

  /** Calls the step that fits this machine with the opened storage; without steps it only starts the opening. */
  platformCheck: RecordStorage['check'] = async (sqliteStep, objectStep) => {
    // The error is caught here because the move isn't always awaited, and its failure must not
    // keep the list from opening.
    const moved = this.moveVisits().catch((e: unknown) => console.error(e));
    // An object step should see the store after the attempt to move; other callers don't wait for
    // it.
    if (objectStep) await moved;
    return this.storage.check(sqliteStep, objectStep);
  };

  get sortingMode(): DateOrder {
    return this.sorting.value;
  }

  set sortingMode(mode: DateOrder) {
    this.sorting.value = mode;
  }

  getCategories(): Promise<Set<CategoryKey>> {
    return this.entries.categories();
  }

  async getPageCount(categories: Set<CategoryKey>): Promise<number> {
    // 201 entries make 2 pages and an empty list makes 0. Pages are numbered from 0, so the last
    // is one less than this count.
    return Math.ceil((await this.entries.count(categories)) / listPageSize);
  }

  /** A page of 200 entries, in no order. A positive direction begins with the oldest. */
  getListing(categories: Set<CategoryKey>, direction: number, page: number): Promise<ReadingListEntry[]> {
    return this.entries.page(categories, direction, page);
  }

  async deleteAllReadEntries(): Promise<void> {
    await this.entries.removeAll();
    // A notice without category or module stands for the whole list.
    this.userContentUpdated.next({});
  }

  async removeFromReadById(category: CategoryKey, id: string): Promise<void> {
    await this.entries.removeById(category, id);
    // The id doesn't tell the module, so the notice names just the category.
    this.userContentUpdated.next({ category: [category] });
  }

  getLatestRead(): Promise<LatestUserContentEntry[]> {
    return this.entries.latest();
  }

  async deleteByCategoryModule(category: CategoryKey, modules: Modules): Promise<void> {
    // The type alone doesn't stop a wrong name at run time. Thrown in an async method, the error
    // reaches the caller as a rejection, before anything is removed.
    if (!categoryKeys.includes(category)) throw new Error('Wrong category');
    const ids = moduleIds(modules);
    await this.entries.removeModules(category, ids);
    this.userContentUpdated.next({ category: [category], moduleId: ids });
  }

  /** Doesn't look for an entry that is there already. */
  async addToRead(category: CategoryKey, moduleId: number, contentParams: ContentParams): Promise<void> {
    // One reading of the clock serves both id and timestamp: 1700000000050 gives an id that begins
    // with these digits and a time of 1700000000.05 seconds.
    const now = Date.now();
    await this.entries.add([{ id: userContentId(now), category, moduleId, contentParams }], now);
    this.userContentUpdated.next({ category: [category], moduleId: [moduleId], contentParams });
  }

  checkIfInRead(category: CategoryKey, moduleId: number, contentParams: ContentParams): Promise<boolean> {
    return this.entries.has(category, moduleId, contentParams);
  }

  /** Removes one entry; fails when the place isn't in the list. */
  async removeFromRead(category: CategoryKey, moduleId: number, contentParams: ContentParams): Promise<void> {
    // When this rejects, the notice below isn't sent. A place that was added twice stays in the
    // list until a second call.
    await this.entries.removeOne(category, moduleId, contentParams);
    this.userContentUpdated.next({ category: [category], moduleId: [moduleId], contentParams });
  }

  /** An older web edition kept the history here too. It leaves when the history has it. */
  private async movedVisits(): Promise<void> {
    // Visits wait only in the object database, so with SQLite there is nothing to do here.
    if (!(this.entries instanceof ObjectReadingList)) return;
    const visits = await this.entries.waiting();
    // Without visits the history service isn't called at all.
    if (!visits.length) return;
    // Has to come before the release: if the history can't take the visits, they stay where they
    // are and a later start can try again. The other way round, a failure would lose them.
    await this.historyService.takeOver(visits);
    await this.entries.release(visits);
  }
}
