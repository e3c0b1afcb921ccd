export interface NoteCategory {
  id: number;
  title: string;
}

/** A category in a list, with the time of the last change among its notes. */
export interface ListedCategory extends NoteCategory {
  timestamp?: number;
}

/** Stands where a category's id can: every note, or those without a category. */
export const allNotes = -1;
export const uncategorized = 0;

export interface NewNote {
  /** 0 for none. */
  category: number;
  title: string;
  /** What a reader sees of it, for lists and searches. */
  text: string;
  html: string;
  /** Where the editor stood, as a fraction of the height. */
  scroll: number;
}

export interface Note extends NewNote {
  id: string;
}

/** What the editor opens. */
export interface OpenedNote extends Omit<Note, 'id' | 'text'> {
  /** When it was last changed. */
  timestamp: number;
}

/** A note as it was just written: its title may have got a number, and its category may be gone. */
export type WrittenNote = Pick<OpenedNote, 'category' | 'title' | 'timestamp'>;

/** A note in a list; `text` holds its first 150 characters. */
export interface ListedNote {
  id: string;
  category: number;
  title: string;
  text: string;
  timestamp: number;
}

/** A note to choose. */
export type TitledNote = Pick<ListedNote, 'id' | 'title' | 'timestamp'>;

export interface LatestNoteEntry {
  category_id: number;
  category_title?: string;
  id: string;
  title: string;
}

export type FoundNote = Pick<Note, 'id' | 'category' | 'title' | 'text'>;

/** One hit in a note. */
export interface NoteSearchResult extends FoundNote {
  /** The note's whole text, not escaped, with this hit between `hl-s` tags. */
  text: string;
  /** The number of the hit within its note, from 0. */
  verse: number;
}

/** The title itself, or the first of "title 1", "title 2" ... that isn't taken. */
export async function uniqueTitle(
  wanted: string,
  taken: (title: string) => boolean | Promise<boolean>,
): Promise<string> {
  let title = wanted;
  for (let number = 1; await taken(title); number++) title = `${wanted} ${number}`;
  return title;
}

/**
 * Gives ids that no category has had: open screens, unsaved notes and other windows can still hold that of one that is
 * gone. Higher than all of them is the time, in milliseconds.
 */
export function newCategoryIds(known: readonly Pick<NoteCategory, 'id'>[]): () => number {
  let last = known.reduce((most, { id }) => Math.max(most, id), Date.now());
  return () => ++last;
}
