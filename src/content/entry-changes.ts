import type { SqliteDatabase } from '../services/storage/sqlite';

/**
 * When each entry of a module last changed. Who publishes the module keeps this table in its main file; the apps ignore
 * it. A song or poem is named by its number, and has no translation here.
 */
export const entryChanges = 'library_changes (entry, translation, lastmodified TEXT)';

/** The entries that have not changed since, their address joined by " ". Any other one may have. */
export async function unchangedSince(db: SqliteDatabase, lastmodified: string): Promise<Set<string>> {
  const [table] = await db.all("SELECT name FROM sqlite_master WHERE name = 'library_changes'");
  if (!table) return new Set();
  const rows = await db.all('SELECT entry, translation FROM library_changes WHERE lastmodified <= ?', [lastmodified]);
  return new Set(
    rows.map(({ entry, translation }) => (translation == null ? String(entry) : `${entry} ${translation}`)),
  );
}
