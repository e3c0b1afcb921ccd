import { type AddressValue, categoryKeys, type CategoryKey, perCategory } from '../../services/content-address';
import { categoryStorage } from '../../services/storage/categories';
import { keyFields } from './material';
import {
  emptyBackup,
  screenMoves,
  placedLists,
  type CategoryRecord,
  type EntryRecord,
  type NoteRecord,
  type PlacedList,
  type PlacedRecord,
  type UserDataBackup,
} from './user-data-backup';

export type Refusal = 'wrong file' | 'newer version';

/** The file is no backup that this version can take. Nothing was changed. */
export class BackupRefused extends Error {
  constructor(
    readonly refusal: Refusal,
    detail: string,
  ) {
    super(`${refusal}: ${detail}`);
  }
}

const wrong = (detail: string) => new BackupRefused('wrong file', detail);

export interface CheckedBackup {
  backup: UserDataBackup;
  /** Older versions kept the history in the reading list. */
  hasHistory: boolean;
}

type Found = Record<string, unknown>;

/**
 * Looks through a whole JSON backup before any of it is used, and brings those of older versions into today's form.
 * `isVisit` tells from an entry's type whether it belongs into the history.
 */
export async function checkedBackup(file: unknown, isVisit: (type: unknown) => boolean): Promise<CheckedBackup> {
  const found = record(file, 'the file');
  const members = Object.keys(emptyBackup());
  const unknown = Object.keys(found).find((key) => !members.includes(key));
  if (unknown !== undefined) {
    const refusal = members.every((key) => Object.hasOwn(found, key)) ? 'newer version' : 'wrong file';
    throw new BackupRefused(refusal, `unknown "${unknown}"`);
  }
  const placed = {} as Record<PlacedList, UserDataBackup[PlacedList]>;
  for (const name of placedLists) {
    const lists = record(found[name], name);
    placed[name] = perCategory((category) => placedRecords(name, category, lists[category]));
    await screenMoves();
  }
  const read = list(found['read'], 'read');
  const hasHistory = found['history'] !== undefined;
  const visits = read.filter((entry) => isVisit(entry['type']));
  const notes = record(found['notes'], 'notes');
  const categories = noteCategories(list(notes['categories'], 'categories'));
  return {
    hasHistory,
    backup: {
      ...placed,
      read: read.filter((entry) => !entry['type']).map(entryRecord),
      history: [...visits, ...(hasHistory ? list(found['history'], 'history') : [])].map(entryRecord),
      notes: { categories, notes: noteRecords(list(notes['notes'], 'notes'), categories) },
    },
  };
}

function record(value: unknown, what: string): Found {
  if (typeof value !== 'object' || value === null || Array.isArray(value)) throw wrong(`${what} is no record`);
  return value as Found;
}

function list(value: unknown, what: string): Found[] {
  if (!Array.isArray(value)) throw wrong(`${what} is no list`);
  for (const item of value) record(item, `a member of ${what}`);
  return value as Found[];
}

const isText = (value: unknown): value is string => typeof value === 'string';
const isNumber = (value: unknown): value is number => typeof value === 'number' && Number.isFinite(value);

function seconds(value: unknown): number {
  if (value === undefined || value === null) return 0;
  if (!isNumber(value) || value < 0) throw wrong(`${JSON.stringify(value)} is no time`);
  return value;
}

function wholeNumber(value: unknown, what: string): number {
  if (!Number.isSafeInteger(value)) throw wrong(`${JSON.stringify(value)} is no ${what}`);
  return value as number;
}

function text(value: unknown): string {
  if (value === undefined || value === null) return '';
  if (!isText(value)) throw wrong(`${JSON.stringify(value)} is no text`);
  return value;
}

/** Databases tell the text "12" from the number: the same place in two forms would be two records. */
function placeValue(value: unknown, type: 'TEXT' | 'INTEGER', field: string): AddressValue {
  if (type === 'TEXT' && (isText(value) || isNumber(value)) && value !== '') return String(value);
  const number = isText(value) && value.trim() ? Number(value) : value;
  if (type === 'INTEGER' && isNumber(number)) return number;
  throw wrong(`${JSON.stringify(value)} is no ${field}`);
}

function placedRecords(name: PlacedList, category: CategoryKey, found: unknown): PlacedRecord[] {
  const { columns } = categoryStorage[category];
  const [, ...fields] = keyFields(name, category);
  return list(found, `${name} of ${category}`).map((item) => {
    const checked: PlacedRecord = {
      ...item,
      moduleId: placeValue(item['moduleId'], 'INTEGER', 'module') as number,
      timestamp: seconds(item['timestamp']),
    };
    fields.forEach((field, i) => (checked[field] = placeValue(item[field], columns[i][1], field)));
    if (name !== 'lastread') checked.deleted = seconds(item['deleted']);
    if (name === 'annotations' || name === 'highlights') checked['text'] = text(item['text']);
    if (name === 'highlights') {
      checked['indexes'] = item['indexes'] ?? [];
      if (!Array.isArray(checked['indexes']) || !checked['indexes'].every(isNumber)) throw wrong('colours');
    }
    return checked;
  });
}

function entryRecord({ type: _type, ...item }: Found): EntryRecord {
  const { id, category, moduleId, contentParams } = item;
  if (!(isText(id) && id) && !isNumber(id)) throw wrong('an entry without id');
  const times = { timestamp: seconds(item['timestamp']), deleted: seconds(item['deleted']) };
  const entry = { ...item, id: String(id), ...times } as EntryRecord;
  if (times.deleted) return { ...entry, category: '', moduleId: 0, contentParams: [] };
  // It becomes part of a table's name.
  if (!categoryKeys.includes(category as CategoryKey)) throw wrong(`${JSON.stringify(category)} is no category`);
  const { columns } = categoryStorage[category as CategoryKey];
  if (!Array.isArray(contentParams)) throw wrong('an entry without place');
  const [first, second, verse] = contentParams as unknown[];
  const place = [first, second].map((value, i) => placeValue(value, columns[i][1], columns[i][0]));
  const hasVerse = verse !== undefined && verse !== null && verse !== '' && verse !== 0;
  if (hasVerse && !isText(verse) && !isNumber(verse)) throw wrong(`${JSON.stringify(verse)} is no verse`);
  return {
    ...entry,
    moduleId: placeValue(moduleId, 'INTEGER', 'module') as number,
    contentParams: hasVerse ? [...place, columns[2][1] === 'TEXT' ? `${verse}` : verse] : place,
  };
}

function noteCategories(found: Found[]): CategoryRecord[] {
  const titles = new Set<string>();
  const ids = new Set<number>();
  return found.map((item) => {
    const category = {
      ...item,
      id: wholeNumber(item['id'], 'category'),
      title: text(item['title']),
      deleted: seconds(item['deleted']),
    };
    if (titles.has(category.title) || ids.has(category.id)) throw wrong(`two categories "${category.title}"`);
    titles.add(category.title);
    ids.add(category.id);
    return category;
  });
}

function noteRecords(found: Found[], categories: CategoryRecord[]): NoteRecord[] {
  const ids = new Set(categories.map(({ id }) => id));
  return found.map((item) => {
    const { id, category, scroll } = item;
    if (!isText(id) || !id) throw wrong('a note without id');
    const deleted = seconds(item['deleted']);
    if (category && !deleted && !ids.has(category as number))
      throw wrong(`a note in the unknown category ${JSON.stringify(category)}`);
    return {
      ...item,
      id,
      category: ids.has(category as number) ? (category as number) : 0,
      title: text(item['title']),
      text: text(item['text']),
      html: text(item['html']),
      scroll: isNumber(scroll) ? scroll : 0,
      deleted,
      timestamp: seconds(item['timestamp']),
    };
  });
}
