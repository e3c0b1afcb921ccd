import { readJson, type StoredValues } from '../../platform/values';
import { userContentId } from '../user-content-id';
import type { NewNote, Note } from './note';
import type { NoteStore } from './note-store';

/** A note as it was when its window was closed, with the time of the change on which it builds. */
export interface UnsavedNote extends NewNote {
  id?: string;
  lastChange?: number;
}

const storageKey = 'unsavedNotes';

/**
 * What was typed in the last moment before a window was closed. The store answers too late for that; a small value is
 * written at once, and the next start brings it into the store.
 */
export class UnsavedNotes {
  constructor(private readonly values: StoredValues) {}

  get waiting(): boolean {
    return this.read().length > 0;
  }

  keep(note: UnsavedNote): void {
    this.write([...this.read(), note]);
  }

  /** The window lives on, and has stored the note itself. */
  forget(html: string): void {
    const notes = this.read();
    if (notes.length) this.write(notes.filter((note) => note.html !== html));
  }

  async store(store: NoteStore): Promise<void> {
    for (const note of this.read()) {
      await bringIn(store, note);
      this.forget(note.html);
    }
  }

  private read(): UnsavedNote[] {
    return readJson<UnsavedNote[]>(this.values, storageKey) ?? [];
  }

  private write(notes: UnsavedNote[]): void {
    if (notes.length) this.values.set(storageKey, JSON.stringify(notes));
    else this.values.remove(storageKey);
  }
}

async function bringIn(store: NoteStore, { id, lastChange, ...note }: UnsavedNote): Promise<void> {
  if (id && (await store.editNote({ ...note, id } satisfies Note, lastChange))) return;
  // It was stored after all, or the note has changed since: then it becomes one of its own, lest anything be lost.
  const ids = id ? [id] : (await store.getLatestNotes()).map((latest) => latest.id);
  const stored = await Promise.all(ids.map((one) => store.getNote(one)));
  if (!stored.some((one) => one?.html === note.html)) await store.addNote({ ...note, id: userContentId() });
}
