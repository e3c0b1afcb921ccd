import type { Databases } from '../../platform/databases';
import { passingName, type Files } from '../../platform/files';
import { categoryKeys } from '../../services/content-address';
import { SqliteDatabase } from '../../services/storage/sqlite';
import { annotationKind } from '../annotations';
import { bookmarkKind } from '../bookmarks';
import { highlightKind } from '../highlights';
import { noteTables } from '../notes/note-tables';
import { readMarkKind } from '../read-marks';
import { entryTables } from '../storage/entry-tables';
import { markTables } from '../storage/marks-sqlite';
import type { TableForm } from '../storage/user-storage';
import { BackupRefused } from './checked-backup';
import { knownColumns } from './sqlite-material';

const markKinds = [annotationKind, bookmarkKind, highlightKind, readMarkKind];
/** The steps with which the services bring their tables up to date. */
const tableForms: readonly TableForm[] = [...markKinds.map(markTables), entryTables, noteTables];

/** Every version had these. */
const expected = [
  ...[...markKinds.map((kind) => kind.name), 'read'].flatMap((list) =>
    categoryKeys.map((category) => `${list}_${category}`),
  ),
  'read',
  'categories',
  'notes',
];

/** Opens a copy of the chosen file that has today's layout, whichever version of the app made it. */
export async function withBackupDatabase<T>(
  { files, databases }: { files: Files; databases: Databases },
  file: Blob,
  work: (db: SqliteDatabase) => Promise<T>,
): Promise<T> {
  const name = passingName('restore.db');
  try {
    await files.write(`databases/${name}`, file);
    if (!(await files.isDatabase(`databases/${name}`))) throw new BackupRefused('wrong file', 'no database');
    const db = await SqliteDatabase.create(databases, name).catch(refuse);
    try {
      await check(db).catch(refuse);
      for (const { setUp } of tableForms) await db.transaction(setUp);
      await refuseNewer(db);
      return await work(db);
    } finally {
      await db.close();
    }
  } finally {
    for (const suffix of ['', '-journal', '-wal', '-shm']) await files.remove(`databases/${name}${suffix}`);
  }
}

function refuse(e: unknown): never {
  if (e instanceof BackupRefused || !isDamaged(e)) throw e;
  throw new BackupRefused('wrong file', String(e));
}

/** By the code alone: the text of a failed statement holds what was to be written, and that can be about anything. */
export const isDamaged = (e: unknown): boolean =>
  /^SQLITE_(CORRUPT|NOTADB)/.test(String((e as { code?: unknown }).code));

async function check(db: SqliteDatabase): Promise<void> {
  const [found] = await db.all('PRAGMA quick_check(1)');
  if (found['quick_check'] !== 'ok') throw new BackupRefused('wrong file', `damaged: ${found['quick_check']}`);
  const layout = await db.layout();
  const missing = expected.find((table) => !layout.has(table));
  if (missing) throw new BackupRefused('wrong file', `no table "${missing}"`);
}

/** Versions to come may know more of a record than this one could keep. */
async function refuseNewer(db: SqliteDatabase): Promise<void> {
  const layout = await db.layout();
  for (const [table, known] of knownColumns()) {
    const unknown = layout.get(table)?.find((column) => !known.includes(column));
    if (unknown) throw new BackupRefused('newer version', `${table}.${unknown}`);
  }
}
