import { ModuleFolder } from '../../library/module-folder';
import { Catalogue } from '../../src/content/catalogue';
import type { CategoryKey } from '../../src/services/content-address';
import { contentNeeds } from './content-needs';

/** Enters the module files of a category that lie in the folder into its catalogue, as if the app had fetched them. */
export async function install(folder: string, category: CategoryKey): Promise<void> {
  const catalogue = new Catalogue(category, contentNeeds(folder, ''));
  const db = await catalogue.getDatabase();
  const modules = await new ModuleFolder(folder, category).list();
  await db.transaction(async (step) => {
    for (const module of modules) await catalogue.writeRow(step, module);
    if (category !== 'songs') return;
    for (const { id } of modules) await step.query('INSERT INTO modules_musicsheets VALUES (?)', [id]);
  });
  await db.close();
}
