import type { StoredKey } from '../../platform/stored-keys';
import { readJson, type StoredValues } from '../../platform/values';
import { userContentId } from '../user-content-id';
import type { NewNote, Note, NoteCategory } from './note';
import type { NoteStore } from './note-store';

/** A note as it was when its window was closed, with the time of the change on which it builds. */
export interface UnsavedNote extends NewNote {
  id?: string;
  lastChange?: number;
  /** What the store was being given, which may be there or not. */
  storing?: string;
}

/** The title of a category as it was when its window was closed; without an id the category is a new one. */
export type UnsavedTitle = Partial<NoteCategory> & Pick<NoteCategory, 'title'>;

/**
 * What was typed in the last moment before a window was closed. The store answers too late for that; a small value is
 * written at once, and the next start brings it into the store.
 */
export class UnsavedNotes {
  private readonly notes: StoredList<UnsavedNote>;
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

  keep(note: UnsavedNote): void {
    this.own.add(note.html);
    this.notes.add(note);
  }

  /** The window lives on, and has stored the note itself. */
  forget(html: string): void {
    this.notes.remove((note) => note.html === html);
  }

  keepTitle(category: UnsavedTitle): void {
    this.titles.add(category);
  }

  forgetTitle(title: string): void {
    this.titles.remove((category) => category.title === title);
  }

  /** Those for one note, before it goes on to another version. */
  async storeFor(id: string, store: NoteStore): Promise<void> {
    for (const note of this.notes.read().filter((one) => this.isOthers(one, id))) {
      await bringIn(store, note);
      this.forget(note.html);
    }
  }

  private isOthers({ id, html }: UnsavedNote, wanted: string): boolean {
    return id === wanted && !this.own.has(html);
  }

  async store(store: NoteStore): Promise<void> {
    for (const category of this.titles.read()) {
      await bringInTitle(store, category);
      this.forgetTitle(category.title);
    }
    for (const note of this.notes.read()) {
      await bringIn(store, note);
      this.forget(note.html);
    }
  }
}

/** A list among the stored values, which is gone when it is empty. */
class StoredList<Item> {
  constructor(
    private readonly values: StoredValues,
    private readonly key: StoredKey,
  ) {}

  read(): Item[] {
    return readJson<Item[]>(this.values, this.key) ?? [];
  }

  add(item: Item): void {
    this.write([...this.read(), item]);
  }

  remove(isGone: (item: Item) => boolean): void {
    const items = this.read();
    if (items.some(isGone)) this.write(items.filter((item) => !isGone(item)));
  }

  private write(items: Item[]): void {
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

async function bringIn(store: NoteStore, { id, lastChange, storing, ...note }: UnsavedNote): Promise<void> {
  if (id && (await store.editNote({ ...note, id } satisfies Note, lastChange))) return;
  const ids = id ? [id] : (await store.getLatestNotes()).map((latest) => latest.id);
  for (const one of ids) {
    const stored = await store.getNote(one);
    // It was stored after all, or a moment of it on which this one builds.
    if (stored?.html === note.html) return;
    if (stored && stored.html === storing && (await store.editNote({ ...note, id: one }, stored.timestamp))) return;
  }
  // The note has changed since: then it becomes one of its own, lest anything be lost.
  await store.addNote({ ...note, id: userContentId() });
}
