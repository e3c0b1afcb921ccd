import type { Databases } from '../platform/databases';
import { SqliteDatabase } from '../services/storage/sqlite';
import { moduleFileName, type CatalogueFormat } from './catalogue-formats';

/** The open files of a module, by what they hold. */
export type ModuleFiles = Readonly<Record<string, SqliteDatabase>>;

/** What a database holds: "table", "index", "view", "trigger". */
export const heldTypes = 'SELECT DISTINCT type FROM sqlite_master';

/** A view under a table's name, or a trigger, can run for ever, and with it the process that reads the module. */
export function assertTables(types: string[], file: string): void {
  if (!types.includes('table')) throw new Error(`${file} is empty`);
  if (types.includes('view') || types.includes('trigger')) throw new Error(`${file} holds more than tables`);
}

/** Opens all of a module's files or none. */
export async function openFiles(databases: Databases, format: CatalogueFormat, id: number): Promise<ModuleFiles> {
  const files: Record<string, SqliteDatabase> = {};
  try {
    for (const [content, suffix] of Object.entries(format.files)) {
      files[content] = await SqliteDatabase.create(databases, moduleFileName(format, id, suffix));
    }
    return files;
  } catch (e) {
    await closeFiles(files);
    throw e;
  }
}

/** After the statements already called. */
export async function closeFiles(files: ModuleFiles): Promise<void> {
  for (const db of Object.values(files)) {
    await db.idle();
    if (db.isOpened()) await db.close();
  }
}
