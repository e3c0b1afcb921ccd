/*
 * Keeps marks as rows of SQLite tables, one table for a kind of mark in a category, and brings
 * those tables to their present shape. A place has one row under the primary key, which removal
 * empties instead of deleting, so reading has to filter on "deleted = 0". Changes become pairs of
 * SQL text and parameters: content goes through `writing`, removals through `emptyingMarks`.
 * Column names come from `markColumns` and `kind.columns`, and the parameters must keep the order
 * of the placeholders.
 */
import { categoryKeys, type CategoryKey } from '../../services/content-address';
import { changeTimeSql, now } from '../../services/storage/change-time';
import { type Layout, placeholders, type SqliteDatabase } from '../../services/storage/sqlite';
import { localDateString } from '../../services/time';
import { localDateSql } from './days';
import { markColumns, type Mark, type MarkChange, type MarkKind, type Marks } from './marks';
import type { Place } from './place';
import type { TableForm } from './user-storage';

/** The statements that make missing tables, and give those of older versions the columns of today. */
function changesOf(layout: Layout, kind: MarkKind<any>): string[] {
  // The order counts: `broughtUpToDate` compares these names with the last columns of a table to
  // see whether it was made in this form.
  const times = ['deleted DATETIME', 'timestamp INTEGER', ...(kind.marks === 'verse' ? ['date DATE'] : [])];
  const tables = categoryKeys.map((category) => `${kind.name}_${category}`);
  return categoryKeys.flatMap((category, i) => {
    const older = layout.get(tables[i]);
    if (older) return broughtUpToDate(tables[i], older, times);
    const place = markColumns(kind, category);
    const columns = [
      'module INTEGER',
      ...place.map((column) => column.join(' ')),
      ...kind.columns.map((column) => `${column} TEXT`),
      ...times,
      `PRIMARY KEY (module, ${place.map(([name]) => name).join(', ')})`,
    ];
    return `CREATE TABLE ${tables[i]} (${columns.join(', ')})`;
  });
}

export const markTables = (kind: MarkKind<any>): TableForm => ({
  // A table that got its columns by ALTER keeps yielding its UPDATE statements, so this stays
  // false for it and `setUp` repeats them. They touch just the rows whose values still need it.
  isSetUp: (layout) => !changesOf(layout, kind).length,
  setUp: async (db) => {
    await db.batch(changesOf(await db.layout(), kind));
  },
});

/**
 * The statements for a table of an older version, where the time stood in "date". They look at the values too: older
 * versions changed their tables step by step, and one that was killed meanwhile left columns empty.
 */
function broughtUpToDate(table: string, found: readonly string[], times: string[]): string[] {
  const names = times.map((column) => column.split(' ')[0]);
  // Columns that were added stand in another order.
  if (found.slice(-names.length).join() === names.join()) return [];
  const columns = new Set(found);
  const changes: string[] = [];
  const dated = names.includes('date');
  // In a table of units the old "date" held the time itself, so renaming keeps the values. The
  // name is added to the set at once, or `missing` would add a second "timestamp".
  if (!dated && !columns.has('timestamp')) {
    changes.push(`ALTER TABLE ${table} RENAME COLUMN date TO timestamp`);
    columns.add('timestamp');
  }
  const missing = times.filter((_column, i) => !columns.has(names[i]));
  // The columns must exist before the UPDATE names them. Rows from before have NULL in a new
  // "deleted", and "deleted = 0" does not match NULL, so without the update their marks would
  // vanish from reading.
  changes.push(
    ...missing.map((column) => `ALTER TABLE ${table} ADD COLUMN ${column}`),
    `UPDATE ${table} SET deleted = 0 WHERE deleted IS NULL`,
  );
  if (dated) {
    // The type of the value tells an old time, a number, from a calendar date, a text. The time
    // must be copied to "timestamp" before "date" is overwritten, or it would be lost. After an
    // interruption between the two, "date" is still a number and the second statement applies
    // again.
    const seconds = "typeof(date) IN ('integer', 'real')";
    changes.push(
      `UPDATE ${table} SET timestamp = date WHERE timestamp IS NULL AND ${seconds}`,
      `UPDATE ${table} SET date = ${localDateSql()} WHERE ${seconds}`,
    );
  }
  return changes;
}

/** The statement that removes marks: they lose their content and keep their place. */
export function emptyingMarks(
  kind: MarkKind<any>,
  category: CategoryKey,
  where: string,
  params: unknown[],
): [sql: string, params: unknown[]] {
  const content = written(kind, kind.empty);
  // The comma belongs to the item, so the list joins onto "deleted" even when a kind has no
  // columns: "a" and "b" give "a = ?, b = ?, ".
  const values = Object.keys(content).map((name) => `${name} = ?, `);
  return [
    `UPDATE ${kind.name}_${category} SET ${values.join('')} deleted = ${changeTimeSql}, timestamp = 0 WHERE ${where}`,
    [...Object.values(content), now(), ...params],
  ];
}

/**
 * Texts are stored as they are and other values as JSON, so the list ["x", "y"] becomes the text
 * ["x","y"]. `read` goes by the type in `kind.empty` instead, so a column's content must have the
 * same type as its empty value.
 */
function written(kind: MarkKind<any>, content: Record<string, unknown>): Record<string, unknown> {
  return Object.fromEntries(
    kind.columns.map((name) => {
      const value = content[name];
      return [name, typeof value === 'string' ? value : JSON.stringify(value)];
    }),
  );
}

function read(kind: MarkKind<any>, name: string, stored: string): unknown {
  if (typeof kind.empty[name] === 'string') return stored;
  try {
    // A column that is NULL parses to null as well, and then counts as empty.
    return JSON.parse(stored) ?? kind.empty[name];
  } catch {
    // Damaged JSON costs the one value; the rest of the mark is still returned.
    console.warn(`${kind.name}: unreadable ${name}: ${stored}`);
    return kind.empty[name];
  }
}

export class SqliteMarks<Content extends object> implements Marks<Content> {
  constructor(
    private readonly kind: MarkKind<Content>,
    private readonly database: () => Promise<SqliteDatabase>,
  ) {}

  /** Removing again moves the time of removal; where nothing was, nothing is written. */
  async change(category: CategoryKey, moduleId: number, changes: MarkChange<Content>[]): Promise<void> {
    const db = await this.database();
    await db.change(
      changes.map(({ place, content }) =>
        content
          ? this.writing(category, moduleId, place, content)
          : emptyingMarks(this.kind, category, ...this.at(category, moduleId, place)),
      ),
    );
  }

  /**
   * `start` may be a whole place or its beginning; an empty one selects all marks of the module.
   */
  async below(category: CategoryKey, moduleId: number, start: Place): Promise<Mark<Content>[]> {
    const columns = this.columns(category);
    const [where, params] = this.at(category, moduleId, start);
    const db = await this.database();
    const rows = await db.all(
      `SELECT ${[...columns, ...this.kind.columns, 'timestamp'].join(', ')} FROM ${this.kind.name}_${category}
       WHERE ${where} AND deleted = 0 ORDER BY ${columns.join(', ')}`,
      params,
    );
    // The places have the column order that `change` expects, so they can be handed back to it.
    return rows.map((row) => ({
      place: columns.map((name) => row[name]),
      content: Object.fromEntries(this.kind.columns.map((name) => [name, read(this.kind, name, row[name])])) as Content,
      timestamp: row['timestamp'],
    }));
  }

  removeBelow(category: CategoryKey, moduleId: number, start: Place): Promise<void> {
    const [where, params] = this.at(category, moduleId, start);
    // Rows already removed are left out, so they keep their time of removal, unlike in `change`.
    return this.empty(category, `${where} AND deleted = 0`, params);
  }

  removeModules(category: CategoryKey, moduleIds: number[]): Promise<void> {
    return this.empty(category, `module IN (${placeholders(moduleIds)}) AND deleted = 0`, moduleIds);
  }

  /**
   * Inserts the row, or overwrites the one that holds the place, a removed one included: "deleted"
   * goes back to 0. The place must be complete, since its values are matched to the key columns by
   * position.
   */
  private writing(
    category: CategoryKey,
    moduleId: number,
    place: Place,
    content: Content,
  ): [sql: string, params: unknown[]] {
    // Taken once, so that the date and the time of a new row come from the same moment.
    const timestamp = now();
    const key = { module: moduleId, ...Object.fromEntries(this.columns(category).map((name, i) => [name, place[i]])) };
    const changed = {
      ...written(this.kind, content as Record<string, unknown>),
      deleted: 0,
      ...(this.kind.marks === 'verse' ? { date: localDateString(timestamp) } : {}),
    };
    // "timestamp" stays out of `changed` because on a conflict it is set by `changeTimeSql`, not
    // from the inserted value. That expression takes the additional `timestamp` at the end of the
    // parameters.
    const row = { ...key, timestamp, ...changed };
    const names = Object.keys(row);
    const values = Object.keys(changed).map((name) => `${name} = excluded.${name}, `);
    return [
      `INSERT INTO ${this.kind.name}_${category} (${names.join(', ')}) VALUES (${placeholders(names)})
       ON CONFLICT DO UPDATE SET ${values.join('')} timestamp = ${changeTimeSql}`,
      [...Object.values(row), timestamp],
    ];
  }

  private columns(category: CategoryKey): string[] {
    return markColumns(this.kind, category).map(([name]) => name);
  }

  /**
   * Compares as many columns as `start` has values: two values give "module = ?" and two more
   * conditions, with three parameters. A `start` longer than the kind's columns would leave
   * parameters without a placeholder.
   */
  private at(category: CategoryKey, moduleId: number, start: Place): [string, unknown[]] {
    const names = ['module', ...this.columns(category).slice(0, start.length)];
    return [names.map((name) => `${name} = ?`).join(' AND '), [moduleId, ...start]];
  }

  private async empty(category: CategoryKey, where: string, params: unknown[]): Promise<void> {
    const db = await this.database();
    await db.query(...emptyingMarks(this.kind, category, where, params));
  }
}
