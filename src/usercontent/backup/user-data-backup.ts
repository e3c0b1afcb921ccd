import { type AddressValue, type CategoryKey, perCategory } from '../../services/content-address';
import type { EntryList } from '../storage/entries';

/** Seconds since the epoch. What is deleted has the time 0 and keeps that of its deletion, by which merges decide. */
export interface ChangeTimes {
  timestamp: number;
  deleted?: number;
}

/** A mark or a last-read position: its module, its place under the names of its category, and what belongs to it. */
export type PlacedRecord = ChangeTimes & { moduleId: number; [field: string]: unknown };
export type PlacedRecords = Record<CategoryKey, PlacedRecord[]>;

/** Of the reading list or the history. A deleted one belongs to no category. */
export interface EntryRecord extends ChangeTimes {
  id: string;
  category: CategoryKey | '';
  moduleId: number;
  contentParams: AddressValue[];
}

export interface CategoryRecord {
  id: number;
  title: string;
  deleted: number;
}

export interface NoteRecord extends ChangeTimes {
  id: string;
  /** 0 for none. */
  category: number;
  title: string;
  text: string;
  html: string;
  scroll: number;
}

export interface NoteRecords {
  categories: CategoryRecord[];
  notes: NoteRecord[];
}

export const placedLists = ['annotations', 'bookmarks', 'highlights', 'statistics', 'lastread'] as const;
export type PlacedList = (typeof placedLists)[number];

export const entryLists: readonly EntryList[] = ['read', 'history'];

/** All of the user's material. Names and their order are a file format, which both the apps and the web edition read. */
export interface UserDataBackup extends Record<PlacedList, PlacedRecords>, Record<EntryList, EntryRecord[]> {
  notes: NoteRecords;
}

export const emptyBackup = (): UserDataBackup => ({
  annotations: perCategory(() => []),
  bookmarks: perCategory(() => []),
  highlights: perCategory(() => []),
  statistics: perCategory(() => []),
  lastread: perCategory(() => []),
  read: [],
  history: [],
  notes: { categories: [], notes: [] },
});

/** The universal time to the second, so that each backup has a name of its own. */
export function backupFileName(type: 'json' | 'db', now = new Date()): string {
  const stamp = now.toISOString().slice(0, 19).replace(/[-:]/g, '').replace('T', '-');
  return `${stamp}-backup.svrm.${type}`;
}

const longestPiece = 1_000_000; // characters

/** The JSON texts of the values, as many at a time as travel and are stored well together. */
export function* jsonPieces(values: readonly unknown[]): Generator<string[]> {
  let piece: string[] = [];
  let length = 0;
  for (const value of values) {
    const text = JSON.stringify(value);
    if (length && length + text.length > longestPiece) {
      yield piece;
      piece = [];
      length = 0;
    }
    piece.push(text);
    length += text.length;
  }
  if (piece.length) yield piece;
}

/** Between pieces of long work, so that the screen isn't frozen meanwhile. */
export const screenMoves = (): Promise<void> => new Promise((moved) => setTimeout(moved));

/** As a file. It is written in pieces, between which the screen can move. */
export async function backupFile(backup: UserDataBackup): Promise<Blob> {
  const pieces: string[] = [];
  const add = async (value: unknown): Promise<void> => {
    if (Array.isArray(value)) {
      let before = '[';
      for (const piece of jsonPieces(value)) {
        pieces.push(before, piece.join());
        before = ',';
        await screenMoves();
      }
      pieces.push(value.length ? ']' : '[]');
      return;
    }
    for (const [i, [key, member]] of Object.entries(value as object).entries()) {
      pieces.push(`${i ? ',' : '{'}${JSON.stringify(key)}:`);
      await add(member);
    }
    pieces.push('}');
  };
  await add(backup);
  return new Blob(pieces, { type: 'application/json' });
}
