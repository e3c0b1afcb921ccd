import type { CategoryKey, ContentParams } from '../../services/content-address';
import type { LatestUserContentEntry, UserContentListingEntry } from './records';

/** The two lists whose entries have an id of their own, since one place can stand there more than once. */
export type EntryList = 'history' | 'read';

export type ReadingListEntry = Omit<UserContentListingEntry, 'date'> & { id: string };

export interface NewEntry {
  id: string;
  category: CategoryKey;
  moduleId: number;
  contentParams: ContentParams;
}

export const recentPageSize = 50;
export const listPageSize = 200;

/** What both forms of both lists can do. */
export interface Entries {
  add(entries: NewEntry[], milliseconds: number): Promise<void>;
  categories(): Promise<Set<CategoryKey>>;
  /** The three newest. */
  latest(): Promise<LatestUserContentEntry[]>;
  removeAll(): Promise<void>;
  removeModules(category: CategoryKey, moduleIds: number[]): Promise<void>;
}

export interface Visits extends Entries {
  /** Fifty visits of these modules, newest first, behind those already seen. */
  recent(category: CategoryKey, moduleIds: number[], offset: number): Promise<LatestUserContentEntry[]>;
}

/** Their places have no verse. */
export interface ReadingList extends Entries {
  count(categories: Set<CategoryKey>): Promise<number>;
  /** Positive: oldest first. Pages count from 0. */
  page(categories: Set<CategoryKey>, direction: number, page: number): Promise<ReadingListEntry[]>;
  has(category: CategoryKey, moduleId: number, contentParams: ContentParams): Promise<boolean>;
  /** One entry of that place; fails when there is none. */
  removeOne(category: CategoryKey, moduleId: number, contentParams: ContentParams): Promise<void>;
  removeById(category: CategoryKey, id: string): Promise<void>;
}
