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
  i18n: Record<string, { title: string; audiourl: string; verses: Record<string, string> }>;
}

/** What the online side tells of the changes since a version. */
export interface EntryUpdate {
  /** The numbers of all entries that the new version has; an empty list removes nothing. */
  full: number[];
  changes: WireChange[];
}

/** Numbers and codes become parts of statements, addresses and paths. */
export function readUpdate({ category }: EntryKind, answer: Record<string, unknown>): EntryUpdate {
  const full = answer['full'] as number[];
  const changes = answer[category] as WireChange[];
  const isNumber = (value: unknown) => Number.isSafeInteger(value) && (value as number) >= 0;
  const isChange = ({ number, i18n }: WireChange) =>
    isNumber(number) && Object.keys(i18n).every((code) => /^[a-z]{2}$/.test(code));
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
  const fields = columns.map((column) => (change as unknown as Record<string, unknown>)[column]);
  const names = columns.map((column) => `"${column}"`).join(', ');
  const items: BatchItem[] = [[`INSERT INTO module.${category} (${names}) VALUES (${placeholders(columns)})`, fields]];
  for (const [code, { title, audiourl, verses }] of Object.entries(change.i18n)) {
    const place = [change.number, code];
    items.push([
      'INSERT INTO module.titles (number, language_code, title, audiourl) VALUES (?, ?, ?, ?)',
      [...place, title, audiourl],
    ]);
    for (const [index, text] of Object.entries(verses)) {
      const verse = [...place, Number(index)];
      const searched = searchableText(text);
      items.push(
        ['INSERT INTO module.verses (number, language_code, "index", text) VALUES (?, ?, ?, ?)', [...verse, text]],
        [
          'INSERT INTO module.verses_search (number, language_code, "index", text, lower) VALUES (?, ?, ?, ?, ?)',
          [...verse, searched.text, searched.lower],
        ],
      );
    }
  }
  return items;
}
