import { type AddressValue, categoryKeys, type CategoryKey } from '../../services/content-address';
import { categoryStorage } from '../../services/storage/categories';
import { keyFields } from './material';
import {
  entryLists,
  placedLists,
  screenMoves,
  type CategoryRecord,
  type EntryRecord,
  type NoteRecord,
  type NoteRecords,
  type PlacedList,
  type PlacedRecord,
  type UserDataBackup,
} from './user-data-backup';

/**
 * Databases and files of so many years hold odd rows: a note without text, a time stored as text. None of them may keep
 * the others from being saved or brought in. Each is mended where it stands; only what has no place in any text is left
 * out, as it is on every screen.
 */
export async function cleanRows(backup: UserDataBackup): Promise<UserDataBackup> {
  for (const list of placedLists) {
    for (const category of categoryKeys) {
      const isPlaced = placing(list, category);
      backup[list][category] = backup[list][category].filter(isPlaced);
    }
    await screenMoves();
  }
  for (const list of entryLists) backup[list] = backup[list].filter(isEntry);
  backup.notes = notesOf(backup.notes);
  return backup;
}

const isNumber = (value: unknown): value is number => typeof value === 'number' && Number.isFinite(value);

const textOf = (value: unknown): string => (typeof value === 'string' ? value : isNumber(value) ? `${value}` : '');

/** Some are stored as text. */
function numberOf(value: unknown): number | undefined {
  const number = typeof value === 'string' && value.trim() ? Number(value) : value;
  return isNumber(number) ? number : undefined;
}

/** Some are dates, in universal time unless they name their zone. */
function seconds(value: unknown): number {
  const date = () => (Date.parse(`${value as string}Z`) || Date.parse(value as string)) / 1000;
  const found = typeof value === 'string' ? (numberOf(value) ?? date()) : Number(value);
  return isNumber(found) && found > 0 ? found : 0;
}

function cleanTimes(record: PlacedRecord | EntryRecord | NoteRecord): void {
  record.timestamp = seconds(record.timestamp);
  record.deleted = seconds(record.deleted);
}

/** Databases tell the text "12" from the number: the same place in two forms would be two records. */
function placeValue(value: unknown, type: 'TEXT' | 'INTEGER'): AddressValue | undefined {
  return type === 'TEXT' ? textOf(value) || undefined : numberOf(value);
}

function placing(list: PlacedList, category: CategoryKey): (record: PlacedRecord) => boolean {
  const types = ['INTEGER' as const, ...categoryStorage[category].columns.map(([, type]) => type)];
  const key = keyFields(list, category);
  return (record) => {
    key.forEach((field, i) => (record[field] = placeValue(record[field], types[i])));
    if (list === 'lastread') record.timestamp = seconds(record.timestamp);
    else cleanTimes(record);
    if (list === 'annotations' || list === 'highlights') record['text'] = textOf(record['text']);
    if (list === 'highlights') {
      const { indexes } = record;
      record['indexes'] = Array.isArray(indexes) ? indexes.map(numberOf).filter(isNumber) : [];
    }
    return key.every((field) => record[field] !== undefined);
  };
}

function isEntry(entry: EntryRecord & { type?: unknown }): boolean {
  // It told visits from the reading list once.
  if ('type' in entry) delete entry.type;
  entry.id = textOf(entry.id);
  cleanTimes(entry);
  if (entry.deleted) Object.assign(entry, { category: '', moduleId: 0, contentParams: [] });
  if (entry.deleted || !entry.id) return Boolean(entry.id);
  // It becomes part of a table's name.
  if (!categoryKeys.includes(entry.category as CategoryKey) || !Array.isArray(entry.contentParams)) return false;
  const types = categoryStorage[entry.category as CategoryKey].columns.map(([, type]) => type);
  const place = [0, 1].map((i) => placeValue(entry.contentParams[i], types[i]));
  const moduleId = placeValue(entry.moduleId, 'INTEGER');
  if (moduleId === undefined || place.includes(undefined)) return false;
  // The list keeps a verse as the read screen names it: "en-3" in a song.
  const verse = types[2] === 'TEXT' ? textOf(entry.contentParams[2]) : entry.contentParams[2];
  if (verse && (isNumber(verse) || typeof verse === 'string')) place.push(verse);
  Object.assign(entry, { moduleId, contentParams: place });
  return true;
}

/** Categories are told apart by their titles. A note whose category isn't there belongs to none. */
function notesOf({ categories, notes }: NoteRecords): NoteRecords {
  const byTitle = new Map<string, CategoryRecord>();
  const idOf = new Map<number, number>();
  for (const category of categories) {
    category.id = numberOf(category.id) ?? 0;
    if (!Number.isSafeInteger(category.id) || category.id < 1 || idOf.has(category.id)) continue;
    category.title = textOf(category.title);
    category.deleted = seconds(category.deleted);
    const same = byTitle.get(category.title) ?? category;
    if (!category.deleted) same.deleted = 0;
    byTitle.set(category.title, same);
    idOf.set(category.id, same.id);
  }
  for (const note of notes) {
    for (const part of ['title', 'text', 'html'] as const) note[part] = textOf(note[part]);
    cleanTimes(note);
    note.id = textOf(note.id) || idByText(note);
    note.category = idOf.get(numberOf(note.category) ?? 0) ?? 0;
    note.scroll = numberOf(note.scroll) ?? 0;
  }
  return { categories: [...byTitle.values()], notes };
}

/** The same one each time, so that the note doesn't multiply. */
function idByText({ timestamp, title, html }: NoteRecord): string {
  let sum = 0;
  for (const character of title + html) sum = (sum * 31 + character.codePointAt(0)!) % 900_000;
  return `${Math.round(timestamp * 1000)}-${100_000 + sum}`;
}
