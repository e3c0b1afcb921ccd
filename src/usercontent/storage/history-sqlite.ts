/*
 * Adds to the SQLite entries what a history needs: pages of recent visits, and counting, listing
 * and removing by date. The date is a stored column that was derived from the timestamp in some
 * time zone, so the methods that go by date rely on renewDates having run for the present one.
 */
import { categoryKeys, type CategoryKey } from '../../services/content-address';
import { placeholders, type SqliteDatabase } from '../../services/storage/sqlite';
import { localDateSql } from './days';
import { recentPageSize, type Visits } from './entries';
import { SqliteEntries } from './entries-sqlite';
import type { DatedRecords, LatestUserContentEntry, UserContentListingEntry } from './records';
import { countedDates, dateCounts, entryColumns, latestEntry, united } from './tables';

export class SqliteHistory extends SqliteEntries implements Visits, DatedRecords {
  constructor(database: () => Promise<SqliteDatabase>) {
    super('history', database);
  }

  async recent(category: CategoryKey, moduleIds: number[], offset: number): Promise<LatestUserContentEntry[]> {
    const db = await this.database();
    // The modules are filtered before OFFSET applies, so the offset counts visits of these modules
    // only.
    const rows = await db.all(
      `SELECT ${entryColumns(category)} ${this.live(category)} AND module IN (${placeholders(moduleIds)})
       ORDER BY timestamp DESC LIMIT ${recentPageSize} OFFSET ?`,
      [...moduleIds, offset],
    );
    return rows.map(latestEntry);
  }

  async renewDates(): Promise<void> {
    const db = await this.database();
    // Traces are passed over: their timestamp is 0, which yields no real date.
    await db.query(`UPDATE history SET date = ${localDateSql()} WHERE deleted = 0`);
  }

  countDates(categories: Set<CategoryKey>): Promise<Map<string, number>> {
    return dateCounts(this, async () =>
      united(
        await this.database(),
        categories,
        (category) => `SELECT ${countedDates} ${this.live(category)} GROUP BY date`,
      ),
    );
  }

  async listing(categories: Set<CategoryKey>, from: string, to: string): Promise<UserContentListingEntry[]> {
    // BETWEEN includes both ends, so the same date twice lists that single day. Dates compare as
    // texts, which works because the year comes first and the day last.
    const rows = await united(
      await this.database(),
      categories,
      (category) => `SELECT id, ${entryColumns(category)}, date ${this.live(category)} AND date BETWEEN ? AND ?`,
      [from, to],
    );
    return rows.map((row) => ({ id: row['id'], ...latestEntry(row), date: row['date'] }));
  }

  async removeDate(categories: Set<CategoryKey>, date: string): Promise<void> {
    const chosen = categoryKeys.filter((category) => categories.has(category));
    // The table of the history doesn't name a category. Without this condition, remove would mark
    // the entries of that date in all categories, also in those not chosen.
    const places = chosen.map((category) => `SELECT id FROM history_${category}`).join(' UNION ALL ');
    // With no category chosen the text is empty, and nothing is removed.
    if (places) await this.remove(chosen, `deleted = 0 AND date = ? AND id IN (${places})`, [date]);
  }
}
