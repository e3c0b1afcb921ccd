/*
 * Makes an insert fail on a NOT NULL column and checks that its log entry keeps the statement and
 * the reason but not the text parameter.
 */
import { expect, it, vi } from 'vitest';
import { FolderDatabases } from '../../../host/folder-databases';
import { SqliteDatabase } from '../../services/storage/sqlite';
import { temporaryFolder } from '../../../tests/stand-ins/temporary-folder';
import { logEntry } from './log-entry';

it('tells which statement has failed and why, without what the user has written', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const db = await SqliteDatabase.create(new FolderDatabases(temporaryFolder()), 'user.db');
  await db.query('CREATE TABLE notes (id INTEGER NOT NULL, text TEXT)');
  const failure = await db.query('INSERT INTO notes VALUES (?, ?)', [null, 'My prayer']).catch((e: unknown) => e);
  await db.close();
  // The same failure has to come out clean of texts by itself and as a member of an
  // AggregateError, whose errors are entered one by one.
  for (const e of [failure, new AggregateError([failure], 'Not all files were moved')]) {
    const entry = logEntry(e);
    // 'My prayer' has 9 characters; null is no text and stays.
    expect(entry).toContain('"query":"INSERT INTO notes VALUES (?, ?)","params":[null,"9 characters"]');
    expect(entry).toContain('NOT NULL constraint failed: notes.id');
    expect(entry).not.toContain('prayer');
  }
});
