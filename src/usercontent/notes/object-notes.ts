/*
 * Keeps notes and their categories in two IndexedDB stores. Deleting a note or category leaves its
 * record with `deleted` set, so reads have to pass over such records, and writes have to deal with
 * the ids and titles they still hold. A change makes its checks and its writes in one write
 * transaction; the functions below the class take that transaction, so what they find still holds
 * when the record is written. Lists of notes and searches go through `known`, while single notes,
 * ids and times are read from the database itself.
 */
import type { IDBPTransaction } from 'idb';
import { hitPattern, soughtWords, type SearchFlags } from '../../services/search-text';
import { changeTime, now } from '../../services/storage/change-time';
import type { ObjectDatabase } from '../../services/storage/object-database';
import type { KnownNotes } from './known-notes';
import {
  allNotes,
  uncategorized,
  uniqueTitle,
  type FoundNote,
  type LatestNoteEntry,
  type ListedCategory,
  type ListedNote,
  type Note,
  type NoteCategory,
  type OpenedNote,
  type TitledNote,
  type WrittenNote,
} from './note';
import type { NoteStore } from './note-store';

/**
 * A live note has `deleted` 0, the value the 'deleted' index is asked for; a buried one has the
 * time of its deletion there and 0 as its `timestamp`.
 */
interface NoteRecord extends Note {
  deleted: number;
  timestamp: number;
}

type Transaction<Mode extends IDBTransactionMode = any> = IDBPTransaction<unknown, string[], Mode>;

/** The notes of the web edition. */
export class ObjectNotes implements NoteStore {
  constructor(
    private readonly objects: ObjectDatabase,
    private readonly known: KnownNotes,
  ) {}

  async getCategories(): Promise<NoteCategory[]> {
    const categories = await this.objects.read('categories', liveCategories);
    return categories.sort((a, b) => (a.title < b.title ? 1 : -1));
  }

  getCategoriesList(): Promise<ListedCategory[]> {
    return this.objects.read(['categories', 'notes'], async (transaction) => {
      const categories = await liveCategories(transaction);
      const times = await lastChanges(
        transaction,
        categories.map(({ id }) => id),
      );
      return categories.map(({ id, title }, index) => ({ id, title, timestamp: times[index] }));
    });
  }

  getTimestamp(selection: number): Promise<number> {
    return this.objects.read('notes', async (transaction) => {
      if (selection === allNotes) return (await newestNotes(transaction, 1))[0]?.timestamp ?? 0;
      return (await lastChanges(transaction, [selection]))[0];
    });
  }

  addCategory(wanted: string): Promise<NoteCategory> {
    return this.objects.write('categories', async (transaction) => {
      const categories = transaction.objectStore('categories');
      const title = await freeTitle(transaction, 'categories', wanted);
      // freeTitle passes over deleted categories, so one can still have this title. Its id is then
      // used again and `put` replaces its record; otherwise the spread adds no id and the store
      // generates one.
      const deleted = await categories.index('title').get(title);
      const id = await categories.put({ title, deleted: 0, ...(deleted && { id: deleted.id }) });
      return { id: id as number, title };
    });
  }

  editCategory({ id, title: wanted }: NoteCategory): Promise<string> {
    return this.objects.write(['categories', 'notes'], async (transaction) => {
      const categories = transaction.objectStore('categories');
      const notes = transaction.objectStore('notes');
      const title = await freeTitle(transaction, 'categories', wanted, id);
      const deleted = await categories.index('title').get(title);
      // A deleted category can still hold the title. Its notes move to the renamed category and
      // its record goes before the new title is written, so that one record has the title.
      if (deleted && deleted.id !== id) {
        for (const note of await notes.index('category').getAll(deleted.id)) await notes.put({ ...note, category: id });
        await categories.delete(deleted.id);
        this.known.forget();
      }
      await categories.put({ title, deleted: 0, id });
      return title;
    });
  }

  deleteCategory(id: number): Promise<void> {
    return this.objects.write(['categories', 'notes'], async (transaction) => {
      await bury(transaction, await liveNotes(transaction, id));
      const categories = transaction.objectStore('categories');
      const category = await categories.get(id);
      if (category) await categories.put({ ...category, deleted: now() });
    });
  }

  deleteAllCategories(): Promise<void> {
    return this.objects.write(['categories', 'notes'], async (transaction) => {
      // Notes in no category are left alone, since only those of live categories are gone through.
      for (const category of await liveCategories(transaction)) {
        await bury(transaction, await liveNotes(transaction, category.id));
        await transaction.objectStore('categories').put({ ...category, deleted: now() });
      }
    });
  }

  async getCategoryNotes(selection: number): Promise<ListedNote[]> {
    // Copies each note, so that the one from the known list keeps the whole text, which findNotes
    // searches.
    return (await this.known.list(selection)).map((note) => ({ ...note, text: beginning(note.text) }));
  }

  async getCategoryNotesModal(selection: number): Promise<TitledNote[]> {
    const notes = (await this.known.list(selection)).map(({ id, title, timestamp }) => ({ id, title, timestamp }));
    return notes.sort((a, b) => a.timestamp - b.timestamp);
  }

  async getNoteIds(): Promise<string[]> {
    const ids = await this.objects.read('notes', (transaction) =>
      transaction.objectStore('notes').index('deleted').getAllKeys(0),
    );
    return ids as string[];
  }

  getLatestNotes(): Promise<LatestNoteEntry[]> {
    return this.objects.read(['categories', 'notes'], async (transaction) => {
      const categories = await transaction.objectStore('categories').getAll();
      const titles = new Map(categories.map(({ id, title }) => [id, title]));
      const notes = await newestNotes(transaction, 3);
      return notes.map(({ category, id, title }) => {
        return { category_id: category, category_title: titles.get(category), id, title };
      });
    });
  }

  async getNote(id: string): Promise<OpenedNote | undefined> {
    const note = await this.objects.read('notes', (transaction) => transaction.objectStore('notes').get(id));
    return note?.deleted === 0 ? note : undefined;
  }

  addNote(note: Note): Promise<WrittenNote | undefined> {
    return this.objects.write(['categories', 'notes'], async (transaction) => {
      const notes = transaction.objectStore('notes');
      // A buried note still has its key here, so the id of a deleted note can't be added again.
      // Undefined tells the caller that nothing was written.
      if (await notes.getKey(note.id)) return undefined;
      const written = {
        category: await liveCategory(transaction, note.category),
        title: await freeTitle(transaction, 'notes', note.title),
        timestamp: now(),
      };
      await notes.add(record({ ...note, ...written }));
      return written;
    });
  }

  editNote(note: Note, lastChange?: number, looked = false): Promise<WrittenNote | undefined> {
    return this.objects.write(['categories', 'notes'], async (transaction) => {
      const notes = transaction.objectStore('notes');
      const before: NoteRecord | undefined = await notes.get(note.id);
      // With `lastChange`, writes only over a live note that is still as the caller knew it: 100
      // against a stored 105 gives undefined, as does a missing or deleted note. Without it the
      // note is written in any case, and is live afterwards.
      if (lastChange !== undefined && (before?.deleted !== 0 || before.timestamp !== lastChange)) return undefined;
      const category = await liveCategory(transaction, note.category);
      const title = await freeTitle(transaction, 'notes', note.title, note.id);
      // With `looked`, a live note keeps its timestamp, so writing it doesn't move it up among the
      // newest.
      const isSame = looked && before?.deleted === 0;
      const timestamp = isSame ? before.timestamp : changeTime(before?.timestamp, before?.deleted);
      await notes.put(record({ ...note, category, title, timestamp }));
      return { category, title, timestamp };
    });
  }

  rewriteNote(id: string, rewrite: (html: string) => Pick<Note, 'html' | 'text'>): Promise<void> {
    return this.objects.write('notes', async (transaction) => {
      const notes = transaction.objectStore('notes');
      const note: NoteRecord | undefined = await notes.get(id);
      // Missing and buried notes both end here, so rewriting can't bring a deleted note back.
      if (note?.deleted !== 0) throw new Error(`There is no note ${id}`);
      await notes.put({ ...note, ...rewrite(note.html), timestamp: changeTime(note.timestamp) });
    });
  }

  deleteNote(id: string): Promise<void> {
    return this.objects.write('notes', async (transaction) => {
      const note: NoteRecord | undefined = await transaction.objectStore('notes').get(id);
      if (note) await bury(transaction, [note]);
    });
  }

  deleteNotes(selection: number): Promise<void> {
    return this.objects.write('notes', async (transaction) => {
      await bury(transaction, await liveNotes(transaction, selection));
    });
  }

  async findNotes(text: string, flags: SearchFlags, category = allNotes): Promise<FoundNote[]> {
    // With 'E' the text is sought as one piece; otherwise each word has to be found, in whatever
    // order.
    const sought = flags.has('E') ? [text] : soughtWords(text);
    const patterns = sought.map((words) => hitPattern(words, flags)!);
    const notes = await this.known.list(category);
    // `search` begins at the start each time, even with a global pattern, whereas `test` would go
    // on from `lastIndex`.
    return notes.filter((note) => patterns.every((pattern) => note.text.search(pattern) >= 0));
  }
}

/**
 * Picks the fields by name, so further properties of a caller's object aren't stored, and makes
 * the note live.
 */
const record = ({ id, category, title, text, html, scroll, timestamp }: Note & WrittenNote): NoteRecord => ({
  id,
  category,
  title,
  text,
  html,
  scroll,
  deleted: 0,
  timestamp,
});

/** The first 150 characters, of which each can take two units. */
function beginning(text: string): string {
  const start = text.slice(0, 150);
  // Without surrogates the short cut is enough. With them, 300 units are split into characters:
  // 100 emoji and 100 letters give the emoji and 50 letters. Should the cut at 300 halve a pair,
  // the 299 units before it already make 150 characters, so the half is dropped.
  return /[\ud800-\udfff]/.test(start) ? Array.from(text.slice(0, 300)).slice(0, 150).join('') : start;
}

async function liveCategories(transaction: Transaction): Promise<NoteCategory[]> {
  const categories = await transaction.objectStore('categories').getAll();
  return categories.filter((category) => !category.deleted);
}

/** None in place of one that is gone: a note in it would be in no list. */
async function liveCategory(transaction: Transaction, id: number): Promise<number> {
  const category = id && (await transaction.objectStore('categories').get(id));
  return category && !category.deleted ? id : uncategorized;
}

async function liveNotes(transaction: Transaction, selection: number): Promise<NoteRecord[]> {
  const notes = transaction.objectStore('notes');
  if (selection === allNotes) return notes.index('deleted').getAll(0);
  return (await notes.index('category').getAll(selection)).filter((note) => !note.deleted);
}

async function newestNotes(transaction: Transaction, count: number): Promise<NoteRecord[]> {
  const found: NoteRecord[] = [];
  // Goes from the newest back. Buried notes have time 0 and so come last, but must still be
  // skipped when there are fewer live notes than `count`.
  let cursor = await transaction.objectStore('notes').index('timestamp').openCursor(null, 'prev');
  while (cursor && found.length < count) {
    if (!cursor.value.deleted) found.push(cursor.value);
    cursor = await cursor.continue();
  }
  return found;
}

/** When a note of each category was last changed; 0 without any. By keys alone: reading all notes takes far longer. */
async function lastChanges(transaction: Transaction, categories: number[]): Promise<number[]> {
  const notes = transaction.objectStore('notes');
  const live = new Set(await notes.index('deleted').getAllKeys(0));
  // The index gives ids by rising time, so reversed they start with the newest. With a, b and c
  // changed at 10, 20 and 30 and a category of a and b, c is passed over and b found; only b is
  // then read, for its 20.
  const newestFirst = (await notes.index('timestamp').getAllKeys()).filter((id) => live.has(id)).reverse();
  const times: number[] = [];
  for (const category of categories) {
    const ids = new Set(await notes.index('category').getAllKeys(category));
    const newest = newestFirst.find((id) => ids.has(id));
    times.push(newest === undefined ? 0 : (await notes.get(newest)).timestamp);
  }
  return times;
}

function freeTitle(
  transaction: Transaction,
  store: 'notes' | 'categories',
  wanted: string,
  own?: string | number,
): Promise<string> {
  return uniqueTitle(wanted, async (title) => {
    // Several records can have the title, and one live record among them makes it taken. Deleted
    // ones don't count, nor does the record `own`, which may thus keep its title.
    const others = await transaction.objectStore(store).index('title').getAll(title);
    return others.some((other) => !other.deleted && other.id !== own);
  });
}

async function bury(transaction: Transaction<'readwrite'>, notes: NoteRecord[]): Promise<void> {
  for (const note of notes) {
    // The record stays with its id and category, so addNote still finds the id taken. Time 0 puts
    // it behind the live notes in the index that newestNotes walks.
    const tombstone = {
      ...note,
      title: '',
      text: '',
      html: '',
      deleted: changeTime(note.timestamp, note.deleted),
      timestamp: 0,
    };
    await transaction.objectStore('notes').put(tombstone);
  }
}
