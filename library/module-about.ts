import type Sqlite from 'better-sqlite3';
import { placeholders } from '../src/services/storage/sqlite';

/** What the lists say of a module and its own tables don't hold. */
export interface ModuleAbout {
  title: string;
  /** Bibles only. */
  shortname?: string;
  /** Two lower-case letters. */
  language: string;
  /** "YYYY-MM-DD hh:mm:ss", compared as text: a later one is offered as an update. */
  lastmodified: string;
  /** Interface languages, joined by ",", whose readers meet this module first. */
  default_for: string;
}

/** One row in the module's main file. The app never reads the table, so it may travel with the module. */
const table = 'library_module';
const columns = ['title', 'shortname', 'language', 'lastmodified', 'default_for'] as const;

export function writeAbout(db: Sqlite.Database, about: Partial<ModuleAbout>): void {
  db.exec(
    `DROP TABLE IF EXISTS ${table}; CREATE TABLE ${table} (${columns.map((column) => `${column} TEXT`).join(', ')})`,
  );
  db.prepare(`INSERT INTO ${table} VALUES (${placeholders(columns)})`).run(
    columns.map((column) => about[column] ?? null),
  );
}

/** Whatever is missing is absent: the table, its row, or a column of a table written by hand. */
export function readAbout(db: Sqlite.Database): Partial<ModuleAbout> {
  const known = db.prepare("SELECT 1 FROM sqlite_master WHERE type = 'table' AND name = ?").get(table);
  const row = known && (db.prepare(`SELECT * FROM ${table}`).get() as Record<string, unknown> | undefined);
  return Object.fromEntries(Object.entries(row ?? {}).filter(([, value]) => value !== null && value !== ''));
}

export const moduleTime = (time: Date): string => time.toISOString().slice(0, 19).replace('T', ' ');
