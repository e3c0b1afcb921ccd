import { categoryKeys, type CategoryKey } from '../../services/content-address';
import { categoryStorage } from '../../services/storage/categories';
import type { EntryList } from '../storage/entries';
import type { SharedVersion } from './note-versions';
import { chosen, chosenNotes, type MergeRules, type NoteChanges, type StoredNotes } from './row-rules';
import {
  entryLists,
  placedLists,
  type ChangeTimes,
  type EntryRecord,
  type NoteRecord,
  type PlacedList,
  type PlacedRecord,
  type UserDataBackup,
} from './user-data-backup';

/** The fields that tell the records of a category apart. A Bible book has one last-read position, whatever the chapter. */
export function keyFields(list: PlacedList, category: CategoryKey): string[] {
  const { fields, lastRead } = categoryStorage[category];
  return ['moduleId', ...fields.slice(0, list === 'lastread' ? lastRead : list === 'statistics' ? 2 : 3)];
}

/** A text that no two places share. */
export function placeKey(list: PlacedList, category: CategoryKey): (record: PlacedRecord) => string {
  const fields = keyFields(list, category);
  return (record) => {
    let key = '';
    for (const field of fields) key += `${record[field] as string}\n`;
    return key;
  };
}

/** Hears how many more records are done with. */
export type Done = (records: number) => void;

/** The records of one list while they are being changed; all of the change happens or nothing. */
export interface OpenPlaced {
  /** The times of those that are there, by their keys. */
  known(category: CategoryKey, keyOf: (record: PlacedRecord) => string): Promise<Map<string, ChangeTimes>>;
  clear(category: CategoryKey): Promise<void>;
  write(category: CategoryKey, records: PlacedRecord[], done: Done): Promise<void>;
}

export interface OpenEntries {
  known(): Promise<Map<string, ChangeTimes>>;
  clear(): Promise<void>;
  write(entries: EntryRecord[], done: Done): Promise<void>;
}

export interface OpenNotes {
  known(): Promise<StoredNotes>;
  versions(): Promise<SharedVersion[]>;
  read(id: string): Promise<NoteRecord>;
  clear(): Promise<void>;
  write(changes: NoteChanges, done: Done): Promise<void>;
}

/** The user's material as the rules see it, in whichever store it lies. */
export interface Material {
  placed(list: PlacedList, step: (records: OpenPlaced) => Promise<void>): Promise<void>;
  entries(list: EntryList, step: (records: OpenEntries) => Promise<void>): Promise<void>;
  notes(step: (records: OpenNotes) => Promise<void>): Promise<void>;
}

/** What a backup brings, and what of the present material goes before. */
export interface Restoring {
  backup: UserDataBackup;
  rules: MergeRules;
  /** The lists that the backup replaces; merging replaces none. */
  replaced: ReadonlySet<PlacedList | EntryList | 'notes'>;
}

/**
 * The steps wait for nothing but the store: the browser's transactions end when they are left alone. Notes are the
 * longest, and come first: when there is no room for them, the rest hasn't been touched yet.
 */
export async function bringIn(
  material: Material,
  { backup, rules, replaced }: Restoring,
  done: Done = () => {},
): Promise<void> {
  await material.notes(async (records) => {
    let stored = await records.known();
    const { categories } = stored;
    if (replaced.has('notes')) {
      await records.clear();
      stored = { categories: [], notes: [], versions: [] };
    }
    const taken = await chosenNotes(stored, backup.notes, rules, records.read, categories);
    done(backup.notes.notes.length - taken.notes.length);
    await records.write(taken, done);
  });
  for (const list of placedLists) {
    const wins = list === 'lastread' ? rules.positions : rules.marks;
    await material.placed(list, async (records) => {
      for (const category of categoryKeys) {
        const keyOf = placeKey(list, category);
        if (replaced.has(list)) await records.clear(category);
        const offered = backup[list][category];
        if (!offered.length) continue;
        const taken = chosen(offered, keyOf, await records.known(category, keyOf), wins);
        done(offered.length - taken.length);
        await records.write(category, taken, done);
      }
    });
  }
  for (const list of entryLists) {
    await material.entries(list, async (records) => {
      if (replaced.has(list)) await records.clear();
      const taken = chosen(backup[list], ({ id }) => id, await records.known(), rules.entries);
      done(backup[list].length - taken.length);
      await records.write(taken, done);
    });
  }
}

export const recordCount = (backup: UserDataBackup): number =>
  placedLists.reduce(
    (sum, list) => sum + categoryKeys.reduce((count, category) => count + backup[list][category].length, 0),
    backup.read.length + backup.history.length + backup.notes.notes.length,
  );
