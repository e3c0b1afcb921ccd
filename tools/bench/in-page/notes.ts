/*
 * Fills an empty store with 20,000 made-up notes and gives the middle times of listing them all
 * and of a full-text search. Notes go in by the thousand straight through platformCheck, with one
 * branch for SQL tables and one for an object store. The services that write are dropped
 * afterwards, and a new one is timed.
 */
import type { NotesService } from '../../../src/usercontent/notes/notes';
import { allNotes } from '../../../src/usercontent/notes/note';
import { middleTime } from './work-times';

const lines = [
  'Elijah had the greatest day of his life, and on the next day he wanted to die.',
  'An angel touched him, and said unto him, Arise and eat.',
  'Bring a small loaf and a jar of water. Let them taste it first, then tell the story.',
  'She left the jar. What do I leave standing when I run to tell it?',
];

function note(n: number) {
  // From 4 to 12 lines: note 10 has 4 + 1 = 5, taken in turn from the third.
  const text = Array.from({ length: 4 + (n % 9) }, (_, line) => `${lines[(n + line) % lines.length]} ${n}`).join('\n');
  const id = `${1_600_000_000_000 + n}-100000`;
  const title = `Note ${n}`;
  // The sought word ends the text of one note in a hundred, which leaves 200 to find among 20,000.
  return { id, category: 0, title, text: n % 100 ? text : `${text} shepherd`, html: `<br>${text.replaceAll('\n', '<br>')}<br>`, scroll: 0, deleted: 0, timestamp: 1_600_000_000 + n * 60 }; // prettier-ignore
}

async function fill(service: NotesService, from: number, to: number): Promise<void> {
  const notes = Array.from({ length: to - from }, (_, i) => note(from + i));
  await service.platformCheck<unknown>(
    (db) =>
      db.transaction((step) =>
        step.batch(
          notes.flatMap(({ id, title, text, html, scroll, deleted, timestamp }) => [
            [
              'INSERT INTO notes VALUES (?, NULL, ?, ?, ?, ?, ?, ?)',
              [id, title, text, html, scroll, deleted, timestamp],
            ],
            ['INSERT INTO notes_search VALUES (?, NULL, ?, ?, ?)', [id, title, text, text.toLowerCase()]],
          ]),
        ),
      ),
    async (db) => {
      const transaction = db.transaction('notes', 'readwrite');
      // Awaiting done together with the puts makes fill resolve only after the commit.
      await Promise.all([...notes.map((one) => transaction.store.put(one)), transaction.done]);
    },
  );
}

/** Among 20,000 notes, after a start of the app. The store must be empty; it is full afterwards. */
export async function measureNotes(start: () => NotesService) {
  for (let n = 0; n < 20_000; n += 1000) await fill(start(), n, n + 1000);
  const service = start();
  await service.platformCheck();
  await new Promise((later) => setTimeout(later, 2000));
  return {
    list: await middleTime(() => service.getCategoryNotes(allNotes), 5),
    search: await middleTime(() => service.searchFulltext(new Set(), 'shepherd'), 5),
  };
}
