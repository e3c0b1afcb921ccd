import { newCategoryIds, uniqueTitle } from '../notes/note';
import { holdsNote } from '../notes/held-text';
import {
  deletedWords,
  isSameTime,
  missingTraces,
  sharedVersion,
  traceOf,
  unknownVersions,
  unshared,
  versionId,
  type SharedVersion,
} from './note-versions';
import type { CategoryRecord, ChangeTimes, NoteRecord, NoteRecords } from './user-data-backup';

// Every merge is decided here. Stores only read and write.

/** Whether a record takes the place of the stored one with the same key, if there is any. */
export type Rule = (record: ChangeTimes, stored: ChangeTimes | undefined) => boolean;

export interface MergeRules {
  marks: Rule;
  positions: Rule;
  entries: Rule;
  notes: Rule;
  /** Else a note's title is made unique among the others. */
  titlesStay?: boolean;
  /** Else a category is deleted or not as the backup has it, which doesn't tell when it came back. */
  categoriesStay?: boolean;
  /** Of a note that was edited on both sides, the earlier version becomes a note of its own. */
  versionsStay?: boolean;
}

/** 0 when neither a change nor a deletion is known. */
const lastChange = ({ timestamp, deleted }: ChangeTimes): number => Math.max(timestamp || 0, deleted || 0);

/** Of two copies the later change or deletion counts; a tie leaves the stored one. */
const isNewer: Rule = (record, stored) => {
  if (!stored) return true;
  const known = lastChange(stored);
  return known > 0 && known < lastChange(record);
};

/** One of them is the trace of the other: it is as old as the version that it stands for. */
const isTraced = (one: ChangeTimes, other: ChangeTimes): boolean =>
  !one.deleted !== !other.deleted && isSameTime(lastChange(one), lastChange(other));

/** Positions are never deleted, and old ones may have no time. */
const isLater: Rule = (record, stored) => !stored || (stored.timestamp || 0) < (record.timestamp || 0);

/** Entries of the lists don't change, they can only be deleted, and that is final. */
const isNewOrDeleted: Rule = (record, stored) => !stored || (record.deleted || 0) > lastChange(stored);

/** The web edition takes every entry as the backup has it, also those that were deleted since. */
const differs: Rule = (record, stored) =>
  !stored || lastChange(record) !== lastChange(stored) || !record.deleted !== !stored.deleted;

const isMissing: Rule = (_record, stored) => !stored;

export const mergeRules = {
  apps: { marks: isNewer, positions: isLater, entries: isNewOrDeleted, notes: isNewer, versionsStay: true },
  web: { marks: isNewer, positions: isLater, entries: differs, notes: isNewer, versionsStay: true },
  /** For material of an older version, whose positions and notes don't tell when they were changed. */
  olderVersion: {
    marks: isNewer,
    positions: isMissing,
    entries: isMissing,
    notes: isMissing,
    categoriesStay: true,
  },
} satisfies Record<string, MergeRules>;

/** The records that the rule takes over what is stored; of several with one key, the one that wins among them. */
export function chosen<T extends ChangeTimes>(
  records: readonly T[],
  keyOf: (record: T) => string,
  stored: ReadonlyMap<string, ChangeTimes>,
  wins: Rule,
): T[] {
  const taken = new Map<string, T>();
  for (const record of records) {
    const key = keyOf(record);
    if (wins(record, taken.get(key) ?? stored.get(key))) taken.set(key, record);
  }
  return [...taken.values()];
}

/** What merging needs to know of a stored note. */
export type KnownNote = Omit<NoteRecord, 'text' | 'html'>;

export interface StoredNotes {
  categories: CategoryRecord[];
  notes: KnownNote[];
  versions: SharedVersion[];
}

/** What is written at once: categories, notes, and what is remembered of these. */
export interface NoteChanges extends NoteRecords {
  versions: SharedVersion[];
}

/**
 * The notes and categories to write. Categories are the same when their titles are; their ids mean nothing elsewhere.
 * Those that were here before a backup replaces them keep their ids, too.
 */
export async function chosenNotes(
  stored: StoredNotes,
  backup: NoteRecords,
  { notes: wins, titlesStay, categoriesStay, versionsStay }: MergeRules,
  read: (id: string) => Promise<NoteRecord>,
  replaced: readonly CategoryRecord[] = [],
): Promise<NoteChanges> {
  const before = new Map(stored.categories.map((category) => [category.id, category.deleted]));
  const { categories, idOf } = mergedCategories(stored.categories, backup.categories, replaced, categoriesStay);

  const traces = missingTraces(stored.notes, stored.versions);
  const here = [...stored.notes, ...traces];
  const onBothSides = [...here, ...backup.notes];
  const isUnknown = unknownVersions(onBothSides);
  const isDeleted = deletedWords(onBothSides);
  const notes = new Map(here.map((note) => [note.id, note]));
  const titles = new Map<string, number>();
  const count = ({ title, deleted }: KnownNote, by: 1 | -1) => {
    if (!deleted) titles.set(title, (titles.get(title) ?? 0) + by);
  };
  for (const note of stored.notes) count(note, 1);

  const taken = new Map(traces.map((trace) => [trace.id, trace]));
  const take = async (note: NoteRecord) => {
    const known = notes.get(note.id);
    if (known) count(known, -1);
    const isTaken = (title: string) => !titlesStay && Boolean(titles.get(title));
    const record = { ...note, title: note.deleted ? '' : await uniqueTitle(note.title, isTaken) };
    count(record, 1);
    notes.set(note.id, record);
    taken.set(note.id, record);
  };
  const shared: NoteRecord[] = [];
  /** What the other side makes, too. */
  const settle = async (note: NoteRecord) => {
    await take(note);
    shared.push(note);
  };
  for (const offered of backup.notes) {
    const note = { ...offered, category: idOf.get(offered.category) ?? 0 };
    const known = notes.get(note.id);
    if (versionsStay && known && isTraced(note, known)) {
      if (note.deleted) await settle(note);
      continue;
    }
    const isNew = wins(note, known);
    const isSame = known && isSameTime(note.timestamp, known.timestamp);
    const earlier = isNew ? known : note;
    const isOpen = versionsStay && earlier && !earlier.deleted && !isSame && isUnknown(earlier);
    const before = isOpen ? await read(note.id) : undefined;
    if (isNew) await take(note);
    if (before) {
      const [lost, kept] = isNew ? [before, note] : [note, before];
      const isHeld = kept.deleted ? isDeleted(lost) : holdsNote(kept, lost);
      await settle(isHeld ? traceOf(lost) : { ...lost, id: versionId(lost) });
      // Who wrote nothing of his own has only moved the note. If two have, their moves get different times.
      if (isHeld && !kept.deleted && lost.category !== kept.category && !holdsNote(lost, kept)) {
        const timestamp = kept.timestamp + 0.001 + (lost.timestamp % 100) / 1000;
        if (!notes.has(versionId(kept))) await take(traceOf(kept));
        await take({ ...kept, category: lost.category, timestamp });
      }
    }
    if (versionsStay && (isNew || isSame)) shared.push(note);
  }

  // A deleted category would hide the live notes in it.
  const inUse = new Set([...notes.values()].filter((note) => !note.deleted).map((note) => note.category));
  for (const category of categories) if (inUse.has(category.id)) category.deleted = 0;
  return {
    categories: categories.filter((category) => before.get(category.id) !== category.deleted),
    notes: [...taken.values()],
    versions: unshared(shared, stored.versions).map(sharedVersion),
  };
}

/** All categories after the merge, and the id that each of the backup's has among them. */
function mergedCategories(
  stored: CategoryRecord[],
  backup: CategoryRecord[],
  replaced: readonly CategoryRecord[],
  stay = false,
) {
  const byTitle = new Map(stored.map((category) => [category.title, { ...category }]));
  const replacedIds = new Map(replaced.map(({ id, title }) => [title, id]));
  const newId = newCategoryIds([...stored, ...replaced]);
  const idOf = new Map<number, number>();
  for (const category of backup) {
    let known = byTitle.get(category.title);
    if (known && !stay) known.deleted = category.deleted;
    if (!known) {
      known = { ...category, id: replacedIds.get(category.title) ?? newId() };
      byTitle.set(category.title, known);
    }
    idOf.set(category.id, known.id);
  }
  return { categories: [...byTitle.values()], idOf };
}
