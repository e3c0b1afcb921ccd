import type { KnownNote } from './row-rules';
import type { NoteRecord } from './user-data-backup';

/*
 * A backup doesn't say on which version of a note its device went on writing. So that a note that was edited on two
 * devices keeps both texts, and none of them twice:
 * - Each device remembers the version that others may have: the one that it last gave away or took.
 * - When that has been edited or deleted since, it leaves a trace: a deleted note whose id is made of the note's and of the
 *   version's time. Traces travel with every backup, and tell the others that somebody has gone on from that version.
 * - A version from which nobody has, and whose lines aren't all in the newer text, becomes a note of that id, which is the
 *   same wherever it is made. So words stay that were written where a deletion wasn't known yet, and the other way round.
 *   The version's trace deletes the note again, unless it was edited.
 * Earlier releases leave no traces. As long as a note has none, the later text or deletion wins.
 */

/** The time of the version of a note that others may have; 0 when it was deleted. */
export interface SharedVersion {
  id: string;
  shared: number;
}

/** To the microsecond: `changeTime` leaves them to chance. */
const milliseconds = (time: number) => Math.round(time * 1e6) / 1e3;
export const isSameTime = (a: number, b: number): boolean => milliseconds(a) === milliseconds(b);

type Version = Pick<KnownNote, 'id' | 'timestamp'>;

export const versionId = ({ id, timestamp }: Version): string => `${id}-${milliseconds(timestamp)}`;

export const traceOf = (version: Version): NoteRecord => {
  const nothing = { category: 0, title: '', text: '', html: '', scroll: 0 };
  return { id: versionId(version), ...nothing, timestamp: 0, deleted: version.timestamp };
};

/** The traces that notes have still to leave. */
export function missingTraces(notes: readonly KnownNote[], remembered: readonly SharedVersion[]): NoteRecord[] {
  const known = new Map(notes.map((note) => [note.id, note]));
  return remembered.flatMap(({ id, shared }) => {
    const note = known.get(id);
    const isEdited = note && note.timestamp > shared && !isSameTime(note.timestamp, shared);
    if (!shared || !(isEdited || note?.deleted)) return [];
    const trace = traceOf({ id, timestamp: shared });
    return known.has(trace.id) ? [] : [trace];
  });
}

/** What to remember when others get these notes, or have given them. */
export function sharedVersions(notes: readonly KnownNote[], remembered: readonly SharedVersion[]): SharedVersion[] {
  const known = new Map(remembered.map(({ id, shared }) => [id, shared]));
  return notes.flatMap(({ id, timestamp, deleted }) => {
    const shared = deleted ? 0 : timestamp;
    return (known.get(id) ?? 0) === shared ? [] : [{ id, shared }];
  });
}

/**
 * Tells, in a merge, whether nobody has gone on with a version, by the notes of both sides. Those that are older than all
 * traces of their note come from a time when none were left.
 */
export function unknownVersions(notes: readonly Pick<KnownNote, 'id'>[]): (version: Version) => boolean {
  const ids = new Set<string>();
  const firstTraces = new Map<string, number>();
  for (const { id } of notes) {
    const end = id.lastIndexOf('-');
    const [note, time] = [id.slice(0, end), Number(id.slice(end + 1))];
    ids.add(id);
    firstTraces.set(note, Math.min(time, firstTraces.get(note) ?? time));
  }
  return (version) => {
    const first = firstTraces.get(version.id) ?? Infinity;
    return first < milliseconds(version.timestamp) && !ids.has(versionId(version));
  };
}
