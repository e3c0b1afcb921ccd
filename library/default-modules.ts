import type { ModuleRecord } from '../src/content/module-record';
import interfaceLanguages from '../src/assets/i18n/languages.json';

/**
 * The web edition opens each section with the module that names the interface language as its own. Where none does, a
 * module in that language takes its place, else one in English, else the first one.
 */
export function withDefaults(modules: ModuleRecord[]): ModuleRecord[] {
  const claimed = new Set(modules.flatMap((module) => module.default ?? []));
  const added = new Map<ModuleRecord, string[]>();
  for (const language of Object.keys(interfaceLanguages)) {
    if (claimed.has(language)) continue;
    const speaks = (code: string) => (module: ModuleRecord) => (module.languages ?? [module.language]).includes(code);
    const chosen = modules.find(speaks(language)) ?? modules.find(speaks('en')) ?? modules.at(0);
    if (chosen) added.set(chosen, [...(added.get(chosen) ?? []), language]);
  }
  return modules.map((module) => ({ ...module, default: [...(module.default ?? []), ...(added.get(module) ?? [])] }));
}
