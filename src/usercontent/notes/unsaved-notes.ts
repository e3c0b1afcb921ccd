import type { StoredKey } from '../../platform/stored-keys';
import { readJson, type StoredValues } from '../../platform/values';
import { userContentId } from '../user-content-id';
import type { Note, NoteCategory } from './note';
import type { NoteStore } from './note-store';

/** A note as it was when its window was closed, with the time of the change on which it builds; a new one has none. */
export interface UnsavedNote extends Note {
  lastChange?: number;
  /** Markup that the store was given before, which may be there or not. */
  storing?: string;
}

/** Earlier versions gave a new note its id only in the store. */
type KeptNote = Omit<UnsavedNote, 'id'> & Partial<Pick<UnsavedNote, 'id'>>;

/** The title of a category as it was when its window was closed; without an id the category is a new one. */
export type UnsavedTitle = Partial<NoteCategory> & Pick<NoteCategory, 'title'>;

/**
 * What was typed in the last moment before a window was closed. The store answers too late for that; a small value is
 * written at once, and the next start brings it into the store.
 */
export class UnsavedNotes {
  private readonly notes: StoredList<KeptNote>;
  private readonly titles: StoredList<UnsavedTitle>;
  /** What this window has kept: it may live on, and store that itself. */
  private readonly own = new Set<string>();

  constructor(values: StoredValues) {
    this.notes = new StoredList(values, 'unsavedNotes');
    this.titles = new StoredList(values, 'unsavedTitles');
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
    if (await isBroughtIn(store, note)) return this.forget(note);
    // It becomes a note of its own, lest anything be lost: the same one, should this window be closed midway.
    const own = { ...note, id: userContentId(), lastChange: undefined, storing: undefined };
    this.notes.replace(isSame(note), own);
    await this.bringIn(store, own);
  }
}

const isSame =
  (one?: object) =>
  (other: object): boolean =>
    JSON.stringify(one) === JSON.stringify(other);

/** A list among the stored values, which is gone when it is empty. */
class StoredList<Item> {
  constructor(
    private readonly values: StoredValues,
    private readonly key: StoredKey,
  ) {}

  read(): Item[] {
    return readJson<Item[]>(this.values, this.key) ?? [];
  }

  replace(isGone: (item: Item) => boolean, ...added: Item[]): void {
    const before = this.read();
    const items = [...before.filter((item) => !isGone(item)), ...added];
    if (items.length === before.length && !added.length) return;
    if (items.length) this.values.set(this.key, JSON.stringify(items));
    else this.values.remove(this.key);
  }
}

/** It may have been stored after all, or be gone since. */
async function bringInTitle(store: NoteStore, { id, title }: UnsavedTitle): Promise<void> {
  const categories = await store.getCategories();
  if (categories.some((category) => category.title === title)) return;
  if (id === undefined) await store.addCategory(title);
  else if (categories.some((category) => category.id === id)) await store.editCategory({ id, title });
}

/** False for a note that is gone, or that others have changed since. */
async function isBroughtIn(store: NoteStore, { lastChange, storing, id, ...content }: KeptNote): Promise<boolean> {
  if (!id) return false;
  const note = { ...content, id };
  const stored = await store.getNote(id);
  if (!stored) return Boolean(await store.addNote(note));
  const isStored = stored.html === note.html;
  const isOwn = isStored || stored.timestamp === lastChange || stored.html === storing;
  const isSame = isStored && stored.title === note.title && stored.category === note.category;
  return isOwn && Boolean(await store.editNote(note, stored.timestamp, isSame));
}
