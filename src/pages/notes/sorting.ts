import type { Sorting } from '../../components/sorting-choice';

/** By the last change or by the title. */
export type NotesOrder = 'dateAsc' | 'dateDesc' | 'titleAsc' | 'titleDesc';

/** The orders of the lists, as they are offered. */
export const sortings: readonly Sorting<NotesOrder>[] = [
  { mode: 'dateAsc', label: '123', text: 'SORTING_123' },
  { mode: 'dateDesc', label: '321', text: 'SORTING_321' },
  { mode: 'titleAsc', label: 'A-Z', text: 'SORTING_AZ' },
  { mode: 'titleDesc', label: 'Z-A', text: 'SORTING_ZA' },
];

export interface ListedRow {
  id: number | string;
  title: string;
  /** Of the last change, in seconds; absent counts as the oldest. */
  timestamp?: number;
  /** The beginning of a note. */
  text?: string;
  /** The lists of all notes and of those without a category are always there. */
  fixed?: boolean;
}

/** Rows that are equal keep their order. Titles compare by their characters, capitals first. */
export function sorted<Row extends ListedRow>(rows: readonly Row[], mode: NotesOrder): Row[] {
  const key = (row: Row) => (mode.startsWith('title') ? row.title : (row.timestamp ?? 0));
  const direction = mode.endsWith('Asc') ? 1 : -1;
  return rows.toSorted((a, b) => (key(a) < key(b) ? -direction : key(a) > key(b) ? direction : 0));
}
