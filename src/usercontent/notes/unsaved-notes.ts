import type { StoredValues } from '../../platform/values';
import { isSame, UnsavedList } from '../unsaved-list';
import { userContentId } from '../user-content-id';
import type { Note, NoteCategory } from './note';
import type { NoteStore } from './note-store';

/** A note as it was when its window was closed, with the time of the change on which it builds; a new one has none. */
export interface UnsavedNote extends Note {
  lastChange?: number;
  /** Markup that the store was given before, which may be there or not. */
  storing?: string;
  /** For when it can't be this note any more: whoever brings it in a second time makes no second one. */
  spareId: string;
}

/** Earlier versions gave a new note its id only in the store. */
type KeptNote = Omit<UnsavedNote, 'id' | 'spareId'> & Partial<UnsavedNote>;

/** The title of a category as it was when its window was closed; without an id the category is a new one. */
export type UnsavedTitle = Partial<NoteCategory> & Pick<NoteCategory, 'title'>;

/**
 * What was typed in the last moment before a window was closed. The store answers too late for that; a small value is
 * written at once, and the next start brings it into the store.
 */
export class UnsavedNotes {
  private readonly notes: UnsavedList<KeptNote>;
  private readonly titles: UnsavedList<UnsavedTitle>;
  /** What this window has kept: it may live on, and store that itself. */
  private readonly own = new Set<string>();

  constructor(values: StoredValues) {
    this.notes = new UnsavedList(values, 'unsavedNotes');
    this.titles = new UnsavedList(values, 'unsavedTitles');
  }

  get waiting(): boolean {
    return this.notes.read().length > 0 || this.titles.read().length > 0;
  }

  /** Whether another window has left words for this note. */
  waitingFor(id: string): boolean {
    return this.notes.read().some((note) => this.isOthers(note, id));
  }

  /** In the place of what this window has kept of it before. */
  keep(note: UnsavedNote, before?: UnsavedNote): void {
    this.own.add(JSON.stringify(note));
    this.notes.replace(isSame(before), note);
  }

  /** The window lives on, and has stored the note itself. */
  forget(note: KeptNote): void {
    this.notes.replace(isSame(note));
  }

  keepTitle(category: UnsavedTitle): void {
    this.titles.replace(isSame(category), category);
  }

  forgetTitle(title: string): void {
    this.titles.replace((category) => category.title === title);
  }

  /** Those for one note, before it goes on to another version. */
  async storeFor(id: string, store: NoteStore): Promise<void> {
    for (const note of this.notes.read().filter((one) => this.isOthers(one, id))) await this.bringIn(store, note);
  }

  private isOthers(note: KeptNote, id: string): boolean {
    return note.id === id && !this.own.has(JSON.stringify(note));
  }

  async store(store: NoteStore): Promise<void> {
    for (const category of this.titles.read()) {
      await bringInTitle(store, category);
      this.forgetTitle(category.title);
    }
    for (const note of this.notes.read()) await this.bringIn(store, note);
  }

  private async bringIn(store: NoteStore, note: KeptNote): Promise<void> {
    await bringInNote(store, note);
    this.forget(note);
  }
}

/** It may have been stored after all, or be gone since. */
async function bringInTitle(store: NoteStore, { id, title }: UnsavedTitle): Promise<void> {
  const categories = await store.getCategories();
  if (categories.some((category) => category.title === title)) return;
  if (id === undefined) await store.addCategory(title);
  else if (categories.some((category) => category.id === id)) await store.editCategory({ id, title });
}

async function bringInNote(store: NoteStore, kept: KeptNote): Promise<void> {
  const { lastChange, storing, spareId = userContentId(), id = spareId, ...content } = kept;
  const note = { ...content, id };
  const stored = await store.getNote(id);
  const isStored = stored?.html === note.html;
  const isUnchanged = isStored && stored.title === note.title && stored.category === note.category;
  const isOwn = isStored || stored?.timestamp === lastChange || stored?.html === storing;
  const written = await (stored ? isOwn && store.editNote(note, stored.timestamp, isUnchanged) : store.addNote(note));
  // It is gone, or others have changed it since: this becomes a note of its own, lest anything be lost.
  if (!written) await store.addNote({ ...note, id: spareId });
}
