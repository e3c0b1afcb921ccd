import type { StoredValues } from '../platform/values';
import type { CategoryKey, ContentParams } from '../services/content-address';
import type { UserContentService } from '../services/user-content';
import { UserContentListing } from './listing';
import type { NewEntry, Visits } from './storage/entries';
import { entryTables } from './storage/entry-tables';
import { historyDatabase, ObjectHistory } from './storage/history-objects';
import { SqliteHistory } from './storage/history-sqlite';
import type { LatestUserContentEntry } from './storage/records';
import { userStorage } from './storage/user-storage';
import { userContentId } from './user-content-id';

/** What a visit is shown under: the Bible's short name, or the language of other modules. */
export interface VisitedModule {
  id: number;
  language: string;
  shortname?: string;
}

/** A visit with the fields of its category's address; the reader API takes and gives it in this form. */
export type RecentHistoryItem = { moduleId: number; moduleTitle: string } & ContentParams;

/** Every visit of a chapter, sermon, song or poem is an entry of its own. */
export class HistoryService extends UserContentListing {
  private readonly visits: Visits;

  constructor(userContentService: UserContentService, values: StoredValues) {
    const objects = historyDatabase();
    const { storage, database } = userStorage(userContentService, objects, entryTables);
    const visits = database ? new SqliteHistory(database) : new ObjectHistory(objects);
    if (visits instanceof ObjectHistory) userContentService.userContentUpdated$.subscribe(() => visits.changed());
    super(storage, visits, values, 'savedHistorySortingMode');
    this.visits = visits;
  }

  deleteAllHistoryEntries(): Promise<void> {
    return this.deleteAll();
  }

  getLatestHistory(): Promise<LatestUserContentEntry[]> {
    return this.latest();
  }

  async addToHistory(category: CategoryKey, moduleId: number, contentParams: ContentParams): Promise<void> {
    const now = Date.now();
    await this.visits.add([{ id: userContentId(now), category, moduleId, contentParams }], now);
    this.userContentUpdated.next({ category: [category], moduleId: [moduleId], contentParams });
  }

  /** Takes over visits that an older version kept elsewhere. They get the present time; taking them twice is harmless. */
  async takeOver(visits: NewEntry[]): Promise<void> {
    await this.visits.add(visits, Date.now());
    this.userContentUpdated.next({});
  }

  /** Up to fifty visits of these modules, newest first, behind the `offset` that were loaded before. */
  async loadHistoryEntries(
    category: CategoryKey,
    modules: readonly VisitedModule[],
    offset: number,
  ): Promise<RecentHistoryItem[]> {
    const known = new Map(modules.map((module) => [module.id, module]));
    const visits = await this.visits.recent(category, [...known.keys()], offset);
    return visits.map(({ moduleId, contentParams }) => {
      const { language, shortname = '' } = known.get(moduleId)!;
      const { verseNumber, ...place } = contentParams;
      return {
        moduleId,
        moduleTitle: category === 'bible' ? shortname : language.toUpperCase(),
        ...place,
        ...(verseNumber ? { verseNumber } : {}),
      } as RecentHistoryItem;
    });
  }

  protected removeModules(category: CategoryKey, moduleIds: number[]): Promise<void> {
    return this.visits.removeModules(category, moduleIds);
  }
}
