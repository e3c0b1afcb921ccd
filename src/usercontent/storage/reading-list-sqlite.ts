/*
 * Answers the questions of the reading list from SQLite tables. Counts and pages join the chosen
 * categories into one query through `united`, while lookups and removals by place work on one
 * category. As the list deals in chapters or similar units, `at` compares no verse and `entry`
 * drops it from what is returned.
 */
import type { Row } from '../../platform/databases';
import type { CategoryKey, ContentParams } from '../../services/content-address';
import type { SqliteDatabase } from '../../services/storage/sqlite';
import { listPageSize, type ReadingList, type ReadingListEntry } from './entries';
import { SqliteEntries } from './entries-sqlite';
import { unitPlace } from './place';
import type { LatestUserContentEntry } from './records';
import { entryColumns, latestEntry, united } from './tables';

export class SqliteReadingList extends SqliteEntries implements ReadingList {
  constructor(database: () => Promise<SqliteDatabase>) {
    super('read', database);
  }

  /**
   * One row comes back per category; with no categories there are none, and the sum is 0.
   */
  async count(categories: Set<CategoryKey>): Promise<number> {
    const rows = await united(
      await this.database(),
      categories,
      (category) => `SELECT COUNT(*) AS count ${this.live(category)}`,
    );
    return rows.reduce((sum, row) => sum + row['count'], 0);
  }

  /**
   * Order and limit stand after the whole union, so a page mixes the categories by time. With a
   * page size of 50, page 2 would skip 100 entries.
   */
  async page(categories: Set<CategoryKey>, direction: number, page: number): Promise<ReadingListEntry[]> {
    const rows = await united(
      await this.database(),
      categories,
      (category) => `SELECT id, ${entryColumns(category)} ${this.live(category)}`,
      [],
      `ORDER BY timestamp ${direction > 0 ? 'ASC' : 'DESC'} LIMIT ${listPageSize} OFFSET ${listPageSize * page}`,
    );
    return rows.map((row) => ({ id: row['id'], ...this.entry(row) }));
  }

  async has(category: CategoryKey, moduleId: number, contentParams: ContentParams): Promise<boolean> {
    const db = await this.database();
    const [where, params] = this.at(category, moduleId, contentParams);
    return (await db.all(`SELECT 1 ${this.live(category)} AND ${where} LIMIT 1`, params)).length > 0;
  }

  async removeOne(category: CategoryKey, moduleId: number, contentParams: ContentParams): Promise<void> {
    // The question and the removal use the same condition, so they speak of the same place.
    const [where, params] = this.at(category, moduleId, contentParams);
    // They are answered in order, and a window that closes at once has sent both.
    const [wasThere] = await Promise.all([
      this.has(category, moduleId, contentParams),
      this.remove([category], `id = (SELECT id ${this.live(category)} AND ${where} LIMIT 1)`, params),
    ]);
    // In this case the subquery gave NULL, which equals no id, so the removal changed nothing.
    if (!wasThere) throw new Error('Not in the reading list');
  }

  async removeById(category: CategoryKey, id: string): Promise<void> {
    await this.remove([category], 'id = ?', [id]);
  }

  /**
   * A null verse makes `latestEntry` build the place from its first two values.
   */
  protected override entry(row: Row): LatestUserContentEntry {
    return latestEntry({ ...row, verse: null });
  }

  /**
   * Gives three conditions, for the module and the first two columns of the place, with their
   * parameters in the same order.
   */
  private at(category: CategoryKey, moduleId: number, contentParams: ContentParams): [string, unknown[]] {
    const names = ['module', ...this.columns(category).slice(0, 2)];
    return [names.map((name) => `${name} = ?`).join(' AND '), [moduleId, ...unitPlace(category, contentParams)]];
  }
}
