/*
 * Gathers what a category service needs: real databases and files over one folder, values in
 * memory and a logger that drops its errors. The user content service shares the databases passed
 * in, so a caller who hands over wrapped ones reaches its calls too.
 */
import { FolderDatabases } from '../../host/folder-databases';
import type { Databases } from '../../src/platform/databases';
import type { Files } from '../../src/platform/files';
import type { ContentNeeds } from '../../src/content/category-service';
import { BackendService } from '../../src/services/backend';
import { LoggerService } from '../../src/services/logger';
import { UserContentService } from '../../src/services/user-content';
import { FolderFiles } from './folder-files';
import { MemoryValues } from './memory-values';

/** What a category service of the desktop app works with, in a folder, with its online side at a host. */
export function contentNeeds(
  folder: string,
  online: string,
  databases: Databases = new FolderDatabases(folder),
  files: Files = new FolderFiles(folder),
): ContentNeeds {
  // Without `as const` the setting would widen to string and lose its literal type.
  const runtime = { setting: 'desktop' as const, online, systemVersion: '', pageHost: '', secure: false };
  return {
    databases,
    files,
    values: new MemoryValues(),
    backendService: new BackendService(runtime),
    loggerService: new LoggerService({ error: () => {} }),
    userContentService: new UserContentService(databases),
  };
}
