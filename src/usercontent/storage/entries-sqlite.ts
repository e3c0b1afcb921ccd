/*
 * Stores one list in SQLite, split between the table of the list with ids and times and a table
 * for each category with ids, modules and places. Reading joins the two by id through live, and
 * both ways of removing go through remove. Each write is handed over as one change, so that the
 * two halves of an entry come and go together.
 */
import type { Row } from '../../platform/databases';
import { categoryKeys, type CategoryKey } from '../../services/content-address';
import { categoryStorage } from '../../services/storage/categories';
import { changeTimeSql, now } from '../../services/storage/change-time';
import { type BatchItem, placeholders, type SqliteDatabase } from '../../services/storage/sqlite';
import { localDateString } from '../../services/time';
import type { Entries, EntryList, NewEntry } from './entries';
import { entryPlace } from './place';
import type { LatestUserContentEntry } from './records';
import { entryColumns, latestEntry, united } from './tables';

/**
 * An entry has a row with its times and, in the table of its category, one with its place. Removing it takes the place
 * away and keeps the other as a trace, which merging two copies of the material needs.
 */
export class SqliteEntries implements Entries {
  constructor(
    protected readonly list: EntryList,
    protected readonly database: () => Promise<SqliteDatabase>,
  ) {}

  async add(entries: NewEntry[], milliseconds: number): Promise<void> {
    const timestamp = milliseconds / 1000;
    // The tables hold seconds: 1,500 milliseconds become 1.5. One time serves all entries of a
    // call.
    const times = { timestamp, deleted: 0, ...(this.list === 'history' ? { date: localDateString(timestamp) } : {}) };
    const insert = (table: string, row: Record<string, unknown>): BatchItem => {
      const names = Object.keys(row);
      return [`INSERT INTO ${table} (${names.join(', ')}) VALUES (${placeholders(names)})`, Object.values(row)];
    };
    const db = await this.database();
    await db.change(
      entries.flatMap(({ id, category, moduleId, contentParams }) => {
        // Values and columns are matched by position, so entryPlace has to give them in the order
        // of categoryStorage.
        const place = entryPlace(category, contentParams).map((value, i) => [this.columns(category)[i], value]);
        // The row of the list goes first, because the row of the category refers to its id.
        return [
          insert(this.list, { id, ...times }),
          insert(`${this.list}_${category}`, { id, module: moduleId, ...Object.fromEntries(place) }),
        ];
      }),
    );
  }

  async categories(): Promise<Set<CategoryKey>> {
    // EXISTS can stop at the first live entry of a category, where counting would go through them
    // all.
    const rows = await united(
      await this.database(),
      categoryKeys,
      (category) => `SELECT '${category}' AS category WHERE EXISTS (SELECT 1 ${this.live(category)})`,
    );
    return new Set(rows.map((row) => row['category']));
  }

  async latest(): Promise<LatestUserContentEntry[]> {
    const rows = await united(
      await this.database(),
      categoryKeys,
      (category) => `SELECT ${entryColumns(category)} ${this.live(category)}`,
      [],
      'ORDER BY timestamp DESC LIMIT 3',
    );
    return rows.map((row) => this.entry(row));
  }

  async removeAll(): Promise<void> {
    // The condition spares earlier traces, which would otherwise get a new time of removal.
    await this.remove(categoryKeys, 'deleted = 0');
  }

  async removeModules(category: CategoryKey, moduleIds: number[]): Promise<void> {
    // There is no need to ask for deleted = 0: a removed entry has no row in the table of its
    // category any more.
    await this.remove(
      [category],
      `id IN (SELECT id FROM ${this.list}_${category} WHERE module IN (${placeholders(moduleIds)}))`,
      moduleIds,
    );
  }

  protected entry(row: Row): LatestUserContentEntry {
    return latestEntry(row);
  }

  protected columns(category: CategoryKey): string[] {
    return categoryStorage[category].columns.map(([name]) => name);
  }

  protected live(category: CategoryKey): string {
    // It ends inside the WHERE clause so that callers can go on with AND, GROUP BY or ORDER BY.
    return `FROM ${this.list}_${category} JOIN ${this.list} USING (id) WHERE deleted = 0`;
  }

  protected async remove(categories: readonly CategoryKey[], where: string, params: unknown[] = []): Promise<void> {
    const db = await this.database();
    // The entries are marked first, and the places are then deleted by that mark. The other way
    // round, the condition of removeModules would find no places to go by. The time precedes the
    // other parameters because SET stands before WHERE.
    await db.change([
      [`UPDATE ${this.list} SET timestamp = 0, deleted = ${changeTimeSql} WHERE ${where}`, [now(), ...params]],
      ...categories.map(
        (category) =>
          `DELETE FROM ${this.list}_${category} WHERE id IN (SELECT id FROM ${this.list} WHERE deleted > 0)`,
      ),
    ]);
  }
}
