import { categoryKeys, type CategoryKey, perCategory } from '../../services/content-address';
import type { SqliteUpgrade } from '../../services/storage/sqlite';
import { entryLists, placedLists } from './user-data-backup';

export type ModuleIds = Record<CategoryKey, number[]>;

/** The modules that the user's material refers to, also that which was removed. Notes name none. */
export async function referredModules(db: SqliteUpgrade): Promise<ModuleIds> {
  const referred = perCategory<number[]>(() => []);
  for (const category of categoryKeys) {
    const queries = [...placedLists, ...entryLists].map((list) => `SELECT DISTINCT module FROM ${list}_${category}`);
    const rows = await db.all(queries.join(' UNION ALL '));
    const ids = rows.map(({ module }) => module as unknown).filter((id) => Number.isInteger(id)) as number[];
    referred[category] = [...new Set(ids)];
  }
  return referred;
}

/**
 * Deletes the material of modules that aren't installed, without a trace. A category without any module keeps all: its
 * modules may only be about to come.
 */
export async function deleteUnassociated(db: SqliteUpgrade, installed: ModuleIds): Promise<void> {
  for (const category of categoryKeys.filter((key) => installed[key].length)) {
    const others = 'module NOT IN (SELECT value FROM json_each(?))';
    const modules = [JSON.stringify(installed[category])];
    for (const list of placedLists) await db.query(`DELETE FROM ${list}_${category} WHERE ${others}`, modules);
    for (const list of entryLists) {
      const entries = await db.all(`SELECT id FROM ${list}_${category} WHERE ${others}`, modules);
      await db.query(`DELETE FROM ${list}_${category} WHERE ${others}`, modules);
      const ids = JSON.stringify(entries.map(({ id }) => id as unknown));
      await db.query(`DELETE FROM ${list} WHERE id IN (SELECT value FROM json_each(?))`, [ids]);
    }
  }
}
