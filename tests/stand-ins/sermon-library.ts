import { copyFileSync, readdirSync, renameSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll } from 'vitest';
import { ModuleFolder } from '../../library/module-folder';
import { startLibrary } from '../../library/server';
import { sermonKinds, type SermonCategory } from '../../src/content/sermons/sermon-kinds';
import { InstalledSermons } from '../../src/content/sermons/sermon-sources';
import { LoggerService } from '../../src/services/logger';

/** The sermons of a folder of module files. */
export function installedSermons(folder: string, category: SermonCategory): InstalledSermons {
  const logger = new LoggerService({ error: () => {} });
  return new InstalledSermons(sermonKinds[category], new ModuleFolder(folder, category), logger);
}

/** Serves a folder's modules for as long as the file's tests run, and answers where. */
export async function runningLibrary(folder: string): Promise<string> {
  const library = await startLibrary({ port: 0, data: folder });
  afterAll(() => library.close());
  return new URL(library.url).host;
}

/** Puts the modules of one folder in the place of those of another, which may be in use. */
export function publish(from: string, to: string): void {
  for (const name of readdirSync(from)) {
    copyFileSync(join(from, name), join(to, `${name}.part`));
    renameSync(join(to, `${name}.part`), join(to, name));
  }
}
