import { basename } from 'node:path';
import Sqlite from 'better-sqlite3';
import { catalogueFormats, moduleFileName } from '../src/content/catalogue-formats';
import type { CategoryKey } from '../src/services/content-address';

/** Names or paths of a module's files, or their open databases, by what they hold. The main one comes first. */
export type ByContent<T> = Record<string, T>;

export function moduleFiles(category: CategoryKey, id: number): ByContent<string> {
  const format = catalogueFormats[category];
  const { extraFile } = format;
  const suffixes = { ...format.files, ...(extraFile ? { [extraFile.content]: extraFile.suffix } : {}) };
  return mapped(suffixes, (suffix) => moduleFileName(format, id, suffix));
}

export function mapped<T, U>(files: ByContent<T>, change: (file: T, content: string) => U): ByContent<U> {
  return Object.fromEntries(Object.entries(files).map(([content, file]) => [content, change(file, content)]));
}

/** Fills new databases, each in one transaction. */
export function writeDatabases(paths: ByContent<string>, write: (files: ByContent<Sqlite.Database>) => void): void {
  const files: ByContent<Sqlite.Database> = {};
  try {
    for (const [content, path] of Object.entries(paths)) {
      files[content] = new Sqlite(path);
      files[content].exec('PRAGMA journal_mode = MEMORY; BEGIN');
    }
    write(files);
    for (const db of Object.values(files)) db.exec('COMMIT');
  } finally {
    for (const db of Object.values(files)) db.close();
  }
}

/** Puts into a database what a program has written last: until others have left it, that may lie in a file beside it. */
export function settleDatabase(file: string): void {
  const db = new Sqlite(file);
  try {
    const [{ busy }] = db.pragma('wal_checkpoint(TRUNCATE)') as { busy: number }[];
    if (busy) throw new Error(`${basename(file)} is being changed by another program`);
  } finally {
    db.close();
  }
}
