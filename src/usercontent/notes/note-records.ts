import type { ObjectUpgrade } from '../../services/storage/object-database';
import { distinctIds } from '../user-content-id';
import { uniqueTitle } from './note';

export const noteRecordsVersion = 6;
/** One release has raised it, for a store that is of no use to the notes. */
export const laterNoteRecords = 7;

const noteIndexes = ['category', 'title', 'deleted', 'timestamp'];

/** Makes the stores of the web edition, or brings those of any earlier version to today's layout. */
export const setUpNoteRecords: ObjectUpgrade = async (db, oldVersion, transaction) => {
  if (!oldVersion) {
    const categories = db.createObjectStore('categories', { keyPath: 'id', autoIncrement: true });
    categories.createIndex('title', 'title', { unique: true });
    const notes = db.createObjectStore('notes', { keyPath: 'id' });
    for (const name of noteIndexes) notes.createIndex(name, name);
    return;
  }

  const notes = transaction.objectStore('notes');
  // Titles were unique once, and the time of the last change was called `date`.
  for (const name of ['title', 'date']) if (notes.indexNames.contains(name)) notes.deleteIndex(name);
  for (const name of noteIndexes) if (!notes.indexNames.contains(name)) notes.createIndex(name, name);

  if (oldVersion < 3) {
    const categories = transaction.objectStore('categories');
    for (const category of await categories.getAll()) await categories.put({ ...category, deleted: 0 });
  }
  if (oldVersion > 4) return;

  const newId = distinctIds();
  const titles = new Set<string>();
  for (const key of await notes.getAllKeys()) {
    const { date, ...note } = await notes.get(key);
    const upgraded = { deleted: 0, scroll: 0, timestamp: date, ...note };
    if (oldVersion === 1) {
      upgraded.id = newId(date * 1000);
      upgraded.title = await uniqueTitle(note.title, (candidate) => titles.has(candidate));
      titles.add(upgraded.title);
      await notes.delete(key);
    }
    await notes.put(upgraded);
  }
};
