/*
 * Reads the news list anew from disk on each call and sorts its entries into those fit to show and
 * one sentence of fault for each other. One bad entry costs only itself, whereas a file that can't
 * be read or parsed, or holds no array, yields no news and a single fault.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';

/** One of the maker's news in "alerts.json" of the data folder; what is left out holds for all. */
export interface PublishedAlert {
  id: number | string;
  /** Seconds since the epoch. */
  submitted: number;
  /** By language. */
  text: Record<string, string>;
  platforms?: string[];
  versions?: string[];
}

export const newsFile = 'alerts.json';

/** The news that can be shown, and what is wrong with the others. */
export function readNews(data: string): { news: PublishedAlert[]; faults: string[] } {
  let entries: unknown;
  try {
    entries = JSON.parse(readFileSync(join(data, newsFile), 'utf8'));
    // Thrown into the catch just below, so that a wrong shape is reported like broken JSON.
    if (!Array.isArray(entries)) throw new Error('it is no list, as in [{ "id": 1, ... }]');
  } catch (e) {
    // A missing file is the normal case of having no news and gives no fault.
    const { code, message } = e as NodeJS.ErrnoException;
    return { news: [], faults: code === 'ENOENT' ? [] : [`No news are shown: ${message}`] };
  }
  const news: PublishedAlert[] = [];
  const faults: string[] = [];
  for (const [index, entry] of entries.entries()) {
    const fault = faultOf(entry);
    if (fault) faults.push(`News ${index + 1} are left out: ${fault}`);
    else news.push(entry as PublishedAlert);
  }
  return { news, faults };
}

/**
 * Returns the first fault it meets, or undefined for a good entry, which is what makes the cast in
 * readNews hold.
 */
function faultOf(entry: unknown): string | undefined {
  if (!isRecord(entry)) return 'they are no record, as in { "id": 1, ... }';
  const { id, submitted, text, platforms, versions } = entry;
  if (!['number', 'string'].includes(typeof id)) return '"id" has to be a number or a text';
  if (!Number.isFinite(submitted)) return '"submitted" has to be a number of seconds, as from "date +%s"';
  if (!isRecord(text) || !Object.values(text).every(isText)) return '"text" has to name texts by language';
  // Only undefined counts as left out: a null stays in and fails as no list, while an empty list
  // passes.
  const lists = [platforms, versions].filter((list) => list !== undefined);
  if (!lists.every((list) => Array.isArray(list) && list.every(isText)))
    return '"platforms" and "versions" have to be lists of texts';
  return undefined;
}

const isText = (value: unknown): boolean => typeof value === 'string';
const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);
