import type { KnownNote } from './row-rules';
import type { NoteRecord } from './user-data-backup';

/*
 * A backup doesn't say on which version of a note its device went on writing. So that a note that was edited on two
 * devices keeps both texts, and none of them twice:
 * - Each device remembers the version that both sides had after a merge, and the one that it last gave away or took.
 * - When such a version has been edited since, it leaves a trace: a deleted note whose id is made of the note's and of the
 *   version's time. Traces travel with every backup, and tell the others that the newer text builds on that version.
 * - A version on which the newer one doesn't build becomes a note of that id, which is the same wherever it is made.
 */

/** What a device remembers of a note beside the note itself: times of its versions, 0 for none. */
export interface NoteVersions {
  id: string;
  /** Both sides had it after the last merge. */
  merged: number;
  /** Others may have it: a backup has taken it along, or brought it. */
  shared: number;
}

const milliseconds = (time: number) => Math.round(time * 1000);

export const versionId = ({ id, timestamp }: Pick<KnownNote, 'id' | 'timestamp'>): string =>
  `${id}-${milliseconds(timestamp)}`;

const isSame = (a: number, b: number) => milliseconds(a) === milliseconds(b);

/** The traces that notes have still to leave. */
export function missingTraces(notes: readonly KnownNote[], remembered: readonly NoteVersions[]): NoteRecord[] {
  const known = new Map(notes.map((note) => [note.id, note]));
  return remembered.flatMap(({ id, shared }) => {
    const note = known.get(id);
    if (!shared || !note || note.deleted || isSame(note.timestamp, shared)) return [];
    const trace = versionId({ id, timestamp: shared });
    const nothing = { category: 0, title: '', text: '', html: '', scroll: 0 };
    // A note that somebody has made of the version is as new as its trace, and stays.
    return known.has(trace) ? [] : [{ id: trace, ...nothing, timestamp: 0, deleted: shared }];
  });
}

/** What to remember when a backup takes these notes along. */
export function givenVersions(notes: readonly KnownNote[], remembered: readonly NoteVersions[]): NoteVersions[] {
  const known = new Map(remembered.map((versions) => [versions.id, versions]));
  return notes.flatMap(({ id, timestamp, deleted }) => {
    const before = known.get(id);
    if (deleted || (before && isSame(before.shared, timestamp))) return [];
    return [{ id, merged: before?.merged ?? 0, shared: timestamp }];
  });
}

/** The notes on one side of a merge: which versions they know, and since when they leave traces. */
class Side {
  private readonly ids = new Set<string>();
  private readonly firstTraces = new Map<string, number>();

  constructor(notes: readonly Pick<KnownNote, 'id'>[]) {
    for (const { id } of notes) {
      this.ids.add(id);
      const end = id.lastIndexOf('-');
      const [note, time] = [id.slice(0, end), Number(id.slice(end + 1))];
      this.firstTraces.set(note, Math.min(time, this.firstTraces.get(note) ?? time));
    }
  }

  knows(version: KnownNote): boolean {
    return this.ids.has(versionId(version));
  }

  /** Had it gone on writing on this version, it would know it. */
  wouldKnow({ id, timestamp }: KnownNote): boolean {
    return (this.firstTraces.get(id) ?? Infinity) < milliseconds(timestamp);
  }
}

/** Tells, in a merge, the versions that would be lost, and what to remember afterwards. */
export class MergedVersions {
  private readonly remembered: Map<string, NoteVersions>;
  private readonly here: Side;
  private readonly there: Side;
  private readonly changed = new Map<string, NoteVersions>();

  constructor(here: readonly KnownNote[], there: readonly KnownNote[], remembered: readonly NoteVersions[]) {
    this.remembered = new Map(remembered.map((versions) => [versions.id, versions]));
    this.here = new Side(here);
    this.there = new Side(there);
  }

  /** Whether the later version was written without knowledge of the earlier one. */
  isLost(earlier: KnownNote, later: KnownNote, laterIsHere: boolean): boolean {
    if (earlier.deleted || later.deleted || isSame(earlier.timestamp, later.timestamp)) return false;
    if (this.here.knows(earlier) || this.there.knows(earlier)) return false;
    const merged = this.remembered.get(earlier.id)?.merged;
    const bothChanged = Boolean(merged) && milliseconds(earlier.timestamp) > milliseconds(merged!);
    return bothChanged || (laterIsHere ? this.here : this.there).wouldKnow(earlier);
  }

  /** After the merge: a live note of the backup, and whether it is here now. */
  remember({ id, timestamp }: KnownNote, isHere: boolean): void {
    const { merged = 0, shared = 0 } = this.remembered.get(id) ?? {};
    const versions = { id, merged: Math.max(merged, timestamp), shared: isHere ? timestamp : shared };
    if (versions.merged !== merged || versions.shared !== shared) this.changed.set(id, versions);
  }

  get toRemember(): NoteVersions[] {
    return [...this.changed.values()];
  }
}
