import type { CategoryKey } from '../../services/content-address';
import { categoryStorage, type CategoryStorage } from '../../services/storage/categories';
import type { Place } from './place';

/**
 * A kind of mark that users put on what they read: one record for each marked place, kept when the mark is removed
 * (emptied, with the time of removal), because merging two copies of the material needs it.
 */
export interface MarkKind<Content> {
  /** Its object database; with "_" and a category, its tables. */
  name: string;
  /** Of the object database. */
  version: number;
  /** Marks of verses have a calendar date as well, by which they are listed. */
  marks: 'verse' | 'unit';
  /** Columns between the place and the times. */
  columns: readonly (keyof Content & string)[];
  /** What a removed mark holds. A list stands in its column as JSON. */
  empty: Content;
}

export interface Mark<Content> {
  place: Place;
  content: Content;
  timestamp: number;
}

/** What a place holds from now on; without content its mark is removed. */
export interface MarkChange<Content> {
  place: Place;
  content?: Content;
}

/** What both forms of a store of marks can do. Each operation is stored whole or not at all. */
export interface Marks<Content> {
  change(category: CategoryKey, moduleId: number, changes: MarkChange<Content>[]): Promise<void>;
  /** The marks of a module whose places begin so, in the order of their places. */
  below(category: CategoryKey, moduleId: number, start: Place): Promise<Mark<Content>[]>;
  removeBelow(category: CategoryKey, moduleId: number, start: Place): Promise<void>;
  removeModules(category: CategoryKey, moduleIds: number[]): Promise<void>;
}

export function markColumns(kind: MarkKind<any>, category: CategoryKey): CategoryStorage['columns'] {
  return categoryStorage[category].columns.slice(0, kind.marks === 'verse' ? 3 : 2);
}

export function markFields(kind: MarkKind<any>, category: CategoryKey): readonly string[] {
  return categoryStorage[category].fields.slice(0, kind.marks === 'verse' ? 3 : 2);
}
