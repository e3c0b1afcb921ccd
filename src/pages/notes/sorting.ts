/** The orders of the lists, as they are offered, with what the options show of each. */
export const sortings = {
  dateAsc: { label: '123', text: 'SORTING_123' },
  dateDesc: { label: '321', text: 'SORTING_321' },
  titleAsc: { label: 'A-Z', text: 'SORTING_AZ' },
  titleDesc: { label: 'Z-A', text: 'SORTING_ZA' },
};
export type Sorting = keyof typeof sortings;

export interface ListedRow {
  id: number | string;
  title: string;
  /** Of the last change, in seconds; absent counts as the oldest. */
  timestamp?: number;
}

/** Rows that are equal keep their order. Titles compare by their characters, capitals first. */
export function sorted<Row extends ListedRow>(rows: readonly Row[], mode: Sorting): Row[] {
  const key = (row: Row) => (mode.startsWith('title') ? row.title : (row.timestamp ?? 0));
  const direction = mode.endsWith('Asc') ? 1 : -1;
  return rows.toSorted((a, b) => (key(a) < key(b) ? -direction : key(a) > key(b) ? direction : 0));
}
