import type { CategoryKey, ContentParams } from '../../services/content-address';

/** One live entry of a list of the user's material. */
export interface UserContentListingEntry {
  /** Of a visit only: a place can be visited many times. */
  id?: string;
  category: CategoryKey;
  moduleId: number;
  contentParams: ContentParams;
  timestamp: number;
  date: string;
}

export type LatestUserContentEntry = Omit<UserContentListingEntry, 'id' | 'date'>;

/** What both forms of a store can do whose records are listed by date. */
export interface DatedRecords {
  /** Does ahead, at the start of the app, what a list would have to wait for. */
  prepare?(): Promise<void>;
  /** Gives every live record the calendar date that its time has in the present time zone. */
  renewDates(): Promise<void>;
  categories(): Promise<Set<CategoryKey>>;
  /** How many live records each date has in the present time zone. */
  countDates(categories: Set<CategoryKey>): Promise<Map<string, number>>;
  listing(categories: Set<CategoryKey>, from: string, to: string): Promise<UserContentListingEntry[]>;
  /** The three newest. */
  latest(): Promise<LatestUserContentEntry[]>;
  removeAll(): Promise<void>;
  removeDate(categories: Set<CategoryKey>, date: string): Promise<void>;
}
