/*
 * Adds to the services of the user's content what backups, merges and restores work with: the last
 * read places, the databases, the files and the storage checks. A test can use the parts one by
 * one, or let carryOut start everything over a folder and run one long operation by its name.
 */
import { FolderDatabases } from '../../host/folder-databases';
import { LastRead } from '../../src/content/last-read';
import { NoDatabases, NoFiles } from '../../src/platform/web/absent';
import { categoryKeys, type CategoryKey } from '../../src/services/content-address';
import { OlderDatabases } from '../../src/usercontent/backup/older-databases';
import { UserData, type StorageCheck } from '../../src/usercontent/backup/user-data';
import { FolderFiles } from './folder-files';
import { startUserContent, type UserContentForm } from './user-content';

/** A start of the app with all that backups, merges and restores need. */
export function startUserData(form: UserContentForm, folder: string) {
  const services = startUserContent(form, folder);
  const { userContent, annotations, bookmarks, highlights, readMarks, readingList, history, notes } = services;
  // One for each category, over the same user content as the other services.
  const lastRead = Object.fromEntries(
    categoryKeys.map((category) => [category, new LastRead(category, userContent)]),
  ) as Record<CategoryKey, LastRead>;
  // Databases and files go together: either both lie in the folder or both are absent.
  const [databases, files] =
    form === 'user.db' ? [new FolderDatabases(folder), new FolderFiles(folder)] : [new NoDatabases(), new NoFiles()];
  // The last read place of the Bible stands for those of all categories.
  const checked = [annotations, bookmarks, highlights, lastRead.bible, readMarks, readingList, history, notes];
  // Wrapped in a function, so that platformCheck is called on its service and keeps its `this`.
  const checks = checked.map(
    (service): StorageCheck =>
      (...steps) =>
        service.platformCheck(...steps),
  );
  return { ...services, lastRead, databases, files, userData: new UserData(userContent, databases, files, checks) };
}

/**
 * A constant tuple, from which the type of an operation is taken and over which tests can loop.
 */
export const operations = ['backup', 'merge', 'overwrite', 'migration'] as const;

/** One of the long operations on `user.db`, with a JSON backup for those that take one. */
export async function carryOut(operation: (typeof operations)[number], folder: string, backup: unknown) {
  // Each call is a start of its own, so it works only with what the folder holds at that time.
  const { userData, databases, files } = startUserData('user.db', folder);
  if (operation === 'backup') await userData.databaseBackup();
  else if (operation === 'migration') await new OlderDatabases(databases, files, userData).migrate();
  else await userData.restoreJson(backup, operation);
}
