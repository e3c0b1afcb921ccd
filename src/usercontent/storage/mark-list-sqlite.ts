/*
 * Lists, counts and removes the verse marks of one kind by date. Each category has a table of its
 * own, so reading combines one query for each through united, and writing sends one statement for
 * each through change. Removed marks can still have rows, which is why the queries ask for deleted
 * = 0.
 */
import { categoryKeys, type CategoryKey } from '../../services/content-address';
import type { SqliteDatabase } from '../../services/storage/sqlite';
import { localDateSql } from './days';
import type { MarkKind } from './marks';
import { emptyingMarks } from './marks-sqlite';
import type { DatedRecords, LatestUserContentEntry, UserContentListingEntry } from './records';
import { countedDates, dateCounts, entryColumns, latestEntry, united } from './tables';

/** Marks of verses, listed by date. */
export class SqliteMarkList implements DatedRecords {
  constructor(
    private readonly kind: MarkKind<any>,
    private readonly database: () => Promise<SqliteDatabase>,
  ) {}

  async renewDates(): Promise<void> {
    // Built once for all categories, since localDateSql walks through every week since 1970 to
    // find the clock changes: more than 2,600 steps for any day after 2020.
    const date = localDateSql();
    await this.change((category) => [`UPDATE ${this.table(category)} SET date = ${date} WHERE deleted = 0`, []]);
  }

  async categories(): Promise<Set<CategoryKey>> {
    // Each category yields one row or none, and EXISTS can stop at its first live mark.
    const rows = await united(
      await this.database(),
      categoryKeys,
      (category) =>
        `SELECT '${category}' AS category WHERE EXISTS (SELECT 1 FROM ${this.table(category)} WHERE deleted = 0)`,
    );
    return new Set(rows.map((row) => row['category']));
  }

  countDates(categories: Set<CategoryKey>): Promise<Map<string, number>> {
    // The marks are grouped in each table by itself, so a date can come back once for each
    // category.
    return dateCounts(this, async () =>
      united(
        await this.database(),
        categories,
        (category) => `SELECT ${countedDates} FROM ${this.table(category)} WHERE deleted = 0 GROUP BY date`,
      ),
    );
  }

  async listing(categories: Set<CategoryKey>, from: string, to: string): Promise<UserContentListingEntry[]> {
    // Both ends belong to the range. The two dates are given once, though each category's
    // statement has places for them.
    const rows = await united(
      await this.database(),
      categories,
      (category) =>
        `SELECT ${entryColumns(category)}, date FROM ${this.table(category)} WHERE deleted = 0 AND date BETWEEN ? AND ?`,
      [from, to],
    );
    return rows.map((row) => ({ ...latestEntry(row), date: row['date'] }));
  }

  async latest(): Promise<LatestUserContentEntry[]> {
    // Order and limit are passed apart from the statements because they hold for the whole union:
    // three marks in all, not three from each category.
    const rows = await united(
      await this.database(),
      categoryKeys,
      (category) => `SELECT ${entryColumns(category)} FROM ${this.table(category)} WHERE deleted = 0`,
      [],
      'ORDER BY timestamp DESC LIMIT 3',
    );
    return rows.map(latestEntry);
  }

  removeAll(): Promise<void> {
    // Marks already removed are left as they are, with the time of their removal.
    return this.change((category) => emptyingMarks(this.kind, category, 'deleted = 0', []));
  }

  removeDate(categories: Set<CategoryKey>, date: string): Promise<void> {
    return this.change(
      (category) => emptyingMarks(this.kind, category, 'deleted = 0 AND date = ?', [date]),
      categories,
    );
  }

  private table(category: CategoryKey): string {
    // For a kind named annotations, the marks of the category bible are in annotations_bible.
    return `${this.kind.name}_${category}`;
  }

  /** In all chosen categories or in none. */
  private async change(
    statement: (category: CategoryKey) => [string, unknown[]],
    categories: Iterable<CategoryKey> = categoryKeys,
  ): Promise<void> {
    const db = await this.database();
    await db.change([...categories].map(statement));
  }
}
