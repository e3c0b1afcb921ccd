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
 * - Who has only moved a note to another category, or marked words in it, hasn't written any. So the trace of a version that
 *   was deleted has the sum of its words: where they are still the same ones, somebody has seen what he deleted.
 * Earlier releases leave no traces. As long as a note has none, the later text or deletion wins.
 */

/** The version of a note that others may have. */
export interface SharedVersion {
  id: string;
  /** Its time; 0 when it was deleted. */
  shared: number;
  /** The sum of its words. Earlier releases didn't remember it. */
  words?: number | null;
}

/** Hardly the same for other words. Each device can have given a title other numbers. */
function sumOfWords({ title, text }: Pick<NoteRecord, 'title' | 'text'>): number {
  const words = `${title}`.replace(/( \d+)+$/, '') + text;
  let sum = 0;
  for (let i = 0; i < words.length; i++) {
    const letter = words.charCodeAt(i);
    if (letter > 32) sum = Math.imul(sum ^ letter, 0x1000193);
  }
  return 2 + (sum >>> 0);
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
  return remembered.flatMap(({ id, shared, words }) => {
    const note = known.get(id);
    const isEdited = note && note.timestamp > shared && !isSameTime(note.timestamp, shared);
    if (!shared || !(isEdited || note?.deleted)) return [];
    const trace = traceOf({ id, timestamp: shared });
    // No text is scrolled here.
    if (note.deleted) trace.scroll = words ?? 0;
    return known.has(trace.id) ? [] : [trace];
  });
}

/** Those of which others may have had another version until now. */
export function unshared<Note extends KnownNote>(notes: readonly Note[], remembered: readonly SharedVersion[]): Note[] {
  const known = new Map(remembered.map((version) => [version.id, version]));
  return notes.filter(({ id, timestamp, deleted }) => {
    const version = known.get(id);
    return deleted ? version?.shared : version?.shared !== timestamp || !version.words;
  });
}

/** What to remember when others get the note, or have given it. */
export const sharedVersion = (note: NoteRecord): SharedVersion =>
  note.deleted ? { id: note.id, shared: 0 } : { id: note.id, shared: note.timestamp, words: sumOfWords(note) };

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

/** Tells, in a merge, whether somebody has deleted a note with the same words. */
export function deletedWords(notes: readonly KnownNote[]): (note: NoteRecord) => boolean {
  const sums = new Set<string>();
  for (const { id, scroll, deleted } of notes) if (deleted) sums.add(`${id.slice(0, id.lastIndexOf('-'))} ${scroll}`);
  return (note) => sums.has(`${note.id} ${sumOfWords(note)}`);
}
