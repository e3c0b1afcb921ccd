import type { Row } from '../../platform/databases';
import { categoryKeys, type CategoryKey } from '../../services/content-address';
import { categoryStorage } from '../../services/storage/categories';
import type { SqliteDatabase } from '../../services/storage/sqlite';
import { midnight } from './days';
import { placeParams } from './place';
import type { LatestUserContentEntry } from './records';

/** One answer from the tables of several categories; each of their queries gets the same parameters. */
export async function united(
  db: SqliteDatabase,
  categories: Iterable<CategoryKey>,
  query: (category: CategoryKey) => string,
  params: unknown[] = [],
  end = '',
): Promise<Row[]> {
  const chosen = new Set(categories);
  const queries = categoryKeys.filter((category) => chosen.has(category)).map(query);
  if (!queries.length) return [];
  return db.all(
    `${queries.join(' UNION ALL ')} ${end}`,
    queries.flatMap(() => params),
  );
}

/** The columns from which `latestEntry` reads, under names that fit every category. */
export function entryColumns(category: CategoryKey): string {
  const [first, second, verse] = categoryStorage[category].columns.map(([name]) => name);
  return `'${category}' AS category, module, ${first} AS first, ${second} AS second, ${verse} AS verse, timestamp`;
}

export function latestEntry(row: Row): LatestUserContentEntry {
  const { category, module, first, second, verse, timestamp } = row;
  const place = verse === null ? [first, second] : [first, second, verse];
  return { category, moduleId: module, contentParams: placeParams(category, place), timestamp };
}

/** What `dateCounts` needs of each stored date. */
export const countedDates = 'date, COUNT(*) AS count, MIN(timestamp) AS first, MAX(timestamp) AS last';

/**
 * Sums up the records of each date. Stored dates name days of the time zone in which they were made, and restored or
 * merged records can lack them or have older ones: then all are made anew first. Doing that each time would write every
 * record at every look at a list.
 */
export async function dateCounts(
  records: { renewDates(): Promise<void> },
  count: () => Promise<Row[]>,
): Promise<Map<string, number>> {
  const fits = ({ date, first, last }: Row) => date && midnight(date) <= first && last < midnight(date, 1);
  let rows = await count();
  if (!rows.every(fits)) {
    await records.renewDates();
    rows = await count();
  }
  const counts = new Map<string, number>();
  for (const row of rows) counts.set(row['date'], (counts.get(row['date']) ?? 0) + row['count']);
  return counts;
}
