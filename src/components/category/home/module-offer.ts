import type { ModuleRecord } from '../../../content/module-record';

/** What the user can do with a category's modules: those installed, with their newer versions, and those to be had. */
export interface ModuleOffer {
  localModules: ModuleRecord[];
  availableModules: ModuleRecord[];
}

/** The lists keep their orders. Versions are compared as texts. */
export function moduleOffer(installed: readonly ModuleRecord[], online: readonly ModuleRecord[]): ModuleOffer {
  const newest = new Map(online.map((module) => [module.id, module]));
  const present = new Set(installed.map(({ id }) => id));
  return {
    localModules: installed.map((module) => {
      const found = newest.get(module.id);
      return found && module.lastmodified < found.lastmodified ? { ...module, refresh: true, new: found } : module;
    }),
    availableModules: online.filter(({ id }) => !present.has(id)),
  };
}
