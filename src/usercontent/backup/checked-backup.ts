import { categoryKeys } from '../../services/content-address';
import { emptyBackup, placedLists, type UserDataBackup } from './user-data-backup';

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
 * Makes sure that a JSON backup is one before any of it is used, and brings those of older versions into today's form.
 * `isVisit` tells from an entry's type whether it belongs into the history.
 */
export function checkedBackup(file: unknown, isVisit: (type: unknown) => boolean): CheckedBackup {
  const found = record(file, 'the file');
  const members = Object.keys(emptyBackup());
  const unknown = Object.keys(found).find((key) => !members.includes(key));
  if (unknown !== undefined) {
    const refusal = members.every((key) => Object.hasOwn(found, key)) ? 'newer version' : 'wrong file';
    throw new BackupRefused(refusal, `unknown "${unknown}"`);
  }
  for (const name of placedLists) {
    const lists = record(found[name], name);
    for (const category of categoryKeys) list(lists[category], `${name} of ${category}`);
  }
  const read = list(found['read'], 'read');
  const hasHistory = found['history'] !== undefined;
  const history = hasHistory ? list(found['history'], 'history') : [];
  const notes = record(found['notes'], 'notes');
  for (const name of ['categories', 'notes']) list(notes[name], name);
  const backup = {
    ...found,
    read: read.filter((entry) => !entry['type']),
    history: [...read.filter((entry) => isVisit(entry['type'])), ...history],
  } as unknown as UserDataBackup;
  return { hasHistory, backup };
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
