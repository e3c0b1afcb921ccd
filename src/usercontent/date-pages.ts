/** The first and the last date of a page, in the order that was asked for. */
export type DatePage = [first: string, last: string];

const pageSize = 200;

/** Packs whole dates into pages of at most 200 entries; a fuller date has a page of its own. */
export function datePages(counts: Map<string, number>, direction: 1 | -1): DatePage[] {
  const pages: DatePage[] = [];
  let size = 0;
  for (const date of [...counts.keys()].sort((a, b) => (a < b ? -direction : direction))) {
    const count = counts.get(date)!;
    if (pages.length && size + count <= pageSize) {
      pages.at(-1)![1] = date;
      size += count;
    } else {
      pages.push([date, date]);
      size = count;
    }
  }
  return pages;
}
