import type { SearchFlag } from '../services/search-text';
import type { ModuleDatabase } from './module-database';
import type { HistoryEntry, ModuleSource } from './module-source';
import type { WireNames } from './wire';

// What the reader API answers alike for every category, from installed files.

export async function answerHistory(source: ModuleSource<ModuleDatabase>, query: URLSearchParams): Promise<unknown> {
  const entries: unknown = JSON.parse(query.get('history')!);
  return Array.isArray(entries) ? source.getHistoryEntriesReferences(entries as HistoryEntry[]) : undefined;
}

export async function answerSearch(
  module: ModuleDatabase,
  names: WireNames,
  query: URLSearchParams,
  filter: (number | string)[] = [],
): Promise<object> {
  const flags = new Set(query.get('flags') as unknown as Iterable<SearchFlag>);
  const text = query.get('search')!;
  const output = await module.searchFulltext(flags, text, filter);
  await module.readHits(output.results, flags, text);
  return { ...output, results: output.results.map((result) => names.toWire({ ...result, row: undefined })) };
}
