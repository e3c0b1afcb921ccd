import type { SearchFlag, SearchFlags } from '../services/search-text';
import type { ModuleDatabase } from './module-database';
import type { HistoryEntry, ModuleSource } from './module-source';
import type { WireNames } from './wire';

// What the reader API answers alike for every category, from installed files.

/** The parts of a path, as they were before they became part of an address. */
export const partsOf = (path: string): string[] => path.split('/').filter(Boolean).map(decodeURIComponent);

/** The module that a path names, when it is there. */
export async function namedModule<Module extends ModuleDatabase>(
  source: ModuleSource<Module>,
  id: string,
): Promise<Module | undefined> {
  const module = (await source.getModules()).find((one) => String(one.id) === id);
  return module && source.getModule(module.id);
}

export async function answerHistory(source: ModuleSource<ModuleDatabase>, query: URLSearchParams): Promise<unknown> {
  const entries: unknown = JSON.parse(query.get('history')!);
  return Array.isArray(entries) ? source.getHistoryEntriesReferences(entries as HistoryEntry[]) : undefined;
}

export const soughtBy = (query: URLSearchParams): [flags: SearchFlags, text: string] => [
  new Set(query.get('flags') as unknown as Iterable<SearchFlag>),
  query.get('search')!,
];

export async function answerSearch(
  module: ModuleDatabase,
  names: WireNames,
  query: URLSearchParams,
  filter: (number | string)[] = [],
): Promise<object> {
  const [flags, text] = soughtBy(query);
  const output = await module.searchFulltext(flags, text, filter);
  await module.readHits(output.results, flags, text);
  return { ...output, results: output.results.map((result) => names.toWire({ ...result, row: undefined })) };
}
