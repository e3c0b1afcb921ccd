import { InTurn } from '../../services/in-turn';
import { now } from '../../services/storage/change-time';
import type { ObjectDatabase } from '../../services/storage/object-database';
import { allNotes, type FoundNote } from './note';

/** What lists and searches need of a note. */
export interface KnownNote extends FoundNote {
  timestamp: number;
}

/** Notes read at once, so that the page can go on meanwhile. Browsers refuse answers of some hundred megabytes. */
const pieceSize = 100;

/**
 * The notes of the web edition, as lists and searches need them. To read 20,000 records takes a second, so they are kept;
 * each call reads only what has changed since, also by another window.
 */
export class KnownNotes {
  private readonly notes = new Map<string, KnownNote>();
  /** In seconds, as notes have their times. */
  private lastReading?: number;
  private readonly reading = new InTurn();

  constructor(private readonly objects: ObjectDatabase) {}

  /** In the order of their ids. */
  list(selection: number): Promise<KnownNote[]> {
    return this.reading.run(async () => {
      const begin = now();
      const [live, selected] = await this.objects.read('notes', (transaction) => {
        const notes = transaction.objectStore('notes');
        return Promise.all([
          notes.index('deleted').getAllKeys(0) as Promise<string[]>,
          selection === allNotes ? undefined : (notes.index('category').getAllKeys(selection) as Promise<string[]>),
        ]);
      });
      for (const [first, last] of this.missing(live)) await this.read(undefined, IDBKeyRange.bound(first, last));
      // A window that was closed while it stored a note has told nobody.
      await this.read('timestamp', IDBKeyRange.lowerBound(this.lastReading ?? begin));
      this.lastReading = begin;
      const alive = new Set(live);
      for (const id of this.notes.keys()) if (!alive.has(id)) this.notes.delete(id);
      const wanted = selected && new Set(selected);
      return live.filter((id) => !wanted || wanted.has(id)).flatMap((id) => this.notes.get(id) ?? []);
    });
  }

  /** That note was changed, or any of them. What is being read may be older than the change. */
  forget(id?: string): void {
    void this.reading.run(() => (id ? this.notes.delete(id) : this.notes.clear()));
  }

  /** The first and last id of each piece that has to be read. */
  private missing(live: readonly string[]): [string, string][] {
    const pieces: string[][] = [];
    let piece: string[] = [];
    for (const id of live) {
      if (this.notes.has(id)) piece = [];
      else if (piece.length && piece.length < pieceSize) piece.push(id);
      else pieces.push((piece = [id]));
    }
    return pieces.map((ids) => [ids[0], ids.at(-1)!]);
  }

  private async read(index: string | undefined, range: IDBKeyRange): Promise<void> {
    const records: (KnownNote & { deleted: number })[] = await this.objects.read('notes', (transaction) => {
      const store = transaction.objectStore('notes');
      return (index ? store.index(index) : store).getAll(range);
    });
    for (const { id, category, title, text, timestamp, deleted } of records) {
      if (!deleted) this.notes.set(id, { id, category, title, text, timestamp });
    }
  }
}
