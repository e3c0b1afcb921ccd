import type { AddressValue } from '../../services/content-address';
import { type BatchItem, placeholders, type SqliteUpgrade } from '../../services/storage/sqlite';
import type { ChangedEntries } from '../entry-category-service';
import { searchableText } from '../searchable-text';
import type { EntryKind } from './entry-texts';

/** A changed song or poem. Its further fields are columns of its table. */
export interface WireChange {
  number: number;
  /** Songs only: the names of its keys as JSON, and the version of its music sheets. */
  key?: string;
  lastmodified?: string;
  i18n: Record<string, WireTexts>;
}

/** What a song or poem has in one language: a title, which can be missing, and texts by verse. */
interface WireTexts {
  title: string | null;
  audiourl: string | null;
  verses: Record<string, string>;
}

/** What the online side tells of the changes since a version. */
export interface EntryUpdate {
  /** The numbers of all entries that the new version has; an empty list removes nothing. */
  full: number[];
  changes: WireChange[];
}

/** Numbers and codes become parts of statements, addresses and paths. */
export const isNumber = (value: unknown): boolean => Number.isSafeInteger(value) && (value as number) >= 0;
export const isLanguage = (code: unknown): boolean => /^[a-z]{2}$/.test(String(code));

export function readUpdate({ category }: EntryKind, answer: Record<string, unknown>): EntryUpdate {
  const full = answer['full'] as number[];
  const changes = answer[category] as WireChange[];
  const isChange = ({ number, i18n }: WireChange) => isNumber(number) && Object.keys(i18n).every(isLanguage);
  if (!full.every(isNumber) || !changes.every(isChange)) throw new Error('The update names something that can not be');
  return { full, changes };
}

export async function writeEntries(
  db: SqliteUpgrade,
  { category }: EntryKind,
  { full, changes }: EntryUpdate,
): Promise<ChangedEntries> {
  const present = await db.all(`SELECT number FROM module.${category} UNION SELECT number FROM module.titles`);
  const listed = new Set(full);
  const removed = full.length
    ? present.map((row) => Number(row['number'])).filter((number) => !listed.has(number))
    : [];
  const changed = changes.map(({ number }) => number);
  // Whole numbers, and more than a statement can bind.
  const old = [...removed, ...changed].join(', ');
  await db.batch(
    ['titles', 'verses', 'verses_search', category].map(
      (table) => `DELETE FROM module.${table} WHERE CAST(number AS INTEGER) IN (${old})`,
    ),
  );
  const columns = (await db.all(`PRAGMA module.table_info(${category})`)).map((column) => column['name'] as string);
  for (const change of changes) await db.batch(insertions(category, columns, change));
  const places = (numbers: number[]): AddressValue[][] => numbers.map((number) => [number]);
  return { removed: places(removed), changed: places(changed) };
}

function insertions(category: string, columns: string[], change: WireChange): BatchItem[] {
  const items: BatchItem[] = [];
  const add = (table: string, row: Record<string, unknown>) => {
    const names = Object.keys(row).map((column) => `"${column}"`);
    const values = Object.values(row);
    items.push([`INSERT INTO module.${table} (${names.join(', ')}) VALUES (${placeholders(values)})`, values]);
  };
  const fields = change as unknown as Record<string, unknown>;
  add(category, Object.fromEntries(columns.map((column) => [column, fields[column]])));
  for (const [language_code, { title, audiourl, verses }] of Object.entries(change.i18n)) {
    const place = { number: change.number, language_code };
    if (title !== null) add('titles', { ...place, title, audiourl });
    for (const [index, text] of Object.entries(verses)) {
      const verse = { ...place, index: Number(index) };
      add('verses', { ...verse, text });
      add('verses_search', { ...verse, ...searchableText(text) });
    }
  }
  return items;
}
