/*
 * Starts the services for a user's own content over one of two stores: `user.db` in a folder, or
 * object databases in memory. The first import puts an IndexedDB into the global scope, where
 * there is none outside a browser. A test calls nothingStored for a fresh start and then
 * startUserContent, again with the same folder and values when it wants to see what a later start
 * finds.
 */
import 'fake-indexeddb/auto';
import { IDBFactory } from 'fake-indexeddb';
import { mkdtempSync } from 'node:fs';
import { join } from 'node:path';
import { FolderDatabases } from '../../host/folder-databases';
import { NoDatabases } from '../../src/platform/web/absent';
import { UserContentService } from '../../src/services/user-content';
import { AnnotationsService } from '../../src/usercontent/annotations';
import { BookmarksService } from '../../src/usercontent/bookmarks';
import { HighlightsService } from '../../src/usercontent/highlights';
import { HistoryService } from '../../src/usercontent/history';
import { NotesService } from '../../src/usercontent/notes/notes';
import { StatisticsService } from '../../src/usercontent/read-marks';
import { ReadService } from '../../src/usercontent/reading-list';
import { MemoryValues } from './memory-values';

export type UserContentForm = 'user.db' | 'object databases';

export const userContentForms: UserContentForm[] = ['user.db', 'object databases'];

/** The services of a start of the app, over what `user.db` in that folder or the browser's databases hold. */
export function startUserContent(form: UserContentForm, folder: string, values = new MemoryValues()) {
  // Without a host's databases the service is left with the browser's, here the global
  // `indexedDB`.
  const userContent = new UserContentService(form === 'user.db' ? new FolderDatabases(folder) : new NoDatabases());
  // One history for both: the reading list works with the same instance that the caller gets.
  const history = new HistoryService(userContent, values);
  return {
    folder,
    userContent,
    values,
    highlights: new HighlightsService(userContent, values),
    annotations: new AnnotationsService(userContent, values),
    bookmarks: new BookmarksService(userContent, values),
    readMarks: new StatisticsService(userContent),
    readingList: new ReadService(userContent, values, history),
    history,
    notes: new NotesService(userContent, values),
  };
}

/** A folder without `user.db`, and a browser without databases. */
export function nothingStored(parent: string): string {
  // A new factory knows none of the databases made before, so tests in one file do not see each
  // other's content.
  globalThis.indexedDB = new IDBFactory();
  return mkdtempSync(join(parent, 'user-'));
}
