/*
 * Builds what a category needs to be served: the folder of its module files, a source that reads
 * them, and functions that answer paths from that source. The table holds a builder for each
 * category, and whoever serves calls it with the data folder, the logger and the built pages. The
 * folder goes to the source and is also handed out, so that a caller can compare file versions and
 * make that same source forget replaced modules.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { answerBible } from '../src/content/bible/bible-answers';
import type { TSKBase } from '../src/content/bible/bible-module';
import { InstalledBibles } from '../src/content/bible/bible-sources';
import { answerChanges, answerEntries } from '../src/content/entries/entry-answers';
import type { ModuleDatabase } from '../src/content/module-database';
import type { ModuleSource } from '../src/content/module-source';
import { once } from '../src/services/once';
import { InstalledPoems } from '../src/content/poems/poems-sources';
import { answerSermons, answerSermonUpdate } from '../src/content/sermons/sermon-answers';
import { sermonKinds, type SermonCategory } from '../src/content/sermons/sermon-kinds';
import { InstalledSermons } from '../src/content/sermons/sermon-sources';
import { answerMusicsheet, answerSongs } from '../src/content/songs/songs-answers';
import { InstalledSongs } from '../src/content/songs/songs-sources';
import type { CategoryKey } from '../src/services/content-address';
import type { LoggerService } from '../src/services/logger';
import { ModuleFolder } from './module-folder';

/** Answers a path: a JSON value, or undefined where there is none. */
export type Answer = (path: string, query: URLSearchParams) => Promise<unknown>;

export interface ServedCategory {
  folder: ModuleFolder;
  source: ModuleSource<ModuleDatabase>;
  /** The reader API, from which the web edition reads every text. */
  reader: Answer;
  /** What the apps ask for, by the first part of the path, to bring an installed module up to date. */
  changes: Record<string, Answer>;
}

/**
 * The pages may be undefined; of these builders, only the one for Bibles uses them.
 */
type Serve = (data: string, logger: LoggerService, pages: string | undefined) => ServedCategory;

/** From a folder of module files; the cross references are part of the built pages. */
export const serveCategory: Record<CategoryKey, Serve> = {
  bible(data, logger, pages) {
    const folder = new ModuleFolder(data, 'bible');
    const source = new InstalledBibles(folder, logger);
    const references = once(async () => {
      // Without pages the table is empty and Bibles are served all the same. Pages that lack this
      // file make the reading fail instead.
      const table = pages && (await readFile(join(pages, 'assets/content/bibles/tsk.json'), 'utf8'));
      return (table ? JSON.parse(table) : {}) as TSKBase;
    });
    // With no changes, the reader API and the list are the only addresses that this category gets.
    return { folder, source, reader: (path, query) => answerBible(source, references, path, query), changes: {} };
  },

  message: sermons('message'),
  kor: sermons('kor'),

  songs(data, logger) {
    const folder = new ModuleFolder(data, 'songs');
    const source = new InstalledSongs(folder, logger);
    return {
      folder,
      source,
      reader: (path, query) => answerSongs(source, path, query),
      changes: {
        // The key becomes part of the address, as in "/ext/readermobile/songs/updates", and the
        // path is what follows it, beginning with a slash or empty. The query isn't used here.
        updates: (path) => answerChanges(source, path),
        musicsheet: (path) => answerMusicsheet(source, path),
      },
    };
  },

  poems(data, logger) {
    const folder = new ModuleFolder(data, 'poems');
    const source = new InstalledPoems(folder, logger);
    return {
      folder,
      source,
      reader: (path, query) => answerEntries(source, path, query),
      changes: { updates: (path) => answerChanges(source, path) },
    };
  },
};

/**
 * Makes the builder for a category of sermons; the folder's name and the entry in `sermonKinds`
 * are all that differs. It has to stay a function declaration, because the table above calls it
 * while the module loads.
 */
function sermons(category: SermonCategory): Serve {
  return (data, logger) => {
    const folder = new ModuleFolder(data, category);
    const source = new InstalledSermons(sermonKinds[category], folder, logger);
    // One function answers all three kinds, so the name that was cut off with the address is put
    // back in front: "sermon" and "/5" become "sermon/5".
    const changes = (name: string) => (path: string) => answerSermonUpdate(source, name + path);
    return {
      folder,
      source,
      reader: (path, query) => answerSermons(source, path, query),
      changes: { updates: changes('updates'), sermon: changes('sermon'), search: changes('search') },
    };
  };
}
