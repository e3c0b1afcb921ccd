import type { ModuleRecord } from '../../../content/module-record';
import type { CategoryKey } from '../../../services/content-address';

/** The short name by which readers tell the modules of a category apart. */
export function moduleLabel(category: CategoryKey, { shortname, language, title }: ModuleRecord): string {
  if (category === 'message' || category === 'kor') return language.toUpperCase();
  return (category === 'bible' && shortname) || title;
}
