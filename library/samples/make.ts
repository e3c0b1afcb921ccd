import { join } from 'node:path';
import Sqlite from 'better-sqlite3';
import { makeFiles } from '../made-files';
import { moduleTime, writeAbout } from '../module-about';
import { americanStandard } from './american-standard';
import { germanExcerpt } from './german-excerpt';
import { kingJames } from './king-james';
import type { SampleModule } from './sample-module';

const samples = [kingJames, americanStandard, germanExcerpt];

/** To be raised with every change of the programs that write the modules. */
const version = 1;

/** Makes what is missing or out of date, and answers the titles of what it made. */
export async function makeSamples(folder: string, modules: SampleModule[] = samples): Promise<string[]> {
  const made: string[] = [];
  for (const { files, about, inputs, write } of modules) {
    const isNew = await makeFiles({
      files: files.map((file) => join(folder, file)),
      version,
      inputs,
      write: (paths) => {
        const databases = paths.map((path) => new Sqlite(path));
        try {
          for (const db of databases) db.exec('PRAGMA journal_mode = MEMORY; BEGIN');
          write(...databases);
          writeAbout(databases[0], { ...about, lastmodified: moduleTime(new Date()) });
          for (const db of databases) db.exec('COMMIT');
        } finally {
          for (const db of databases) db.close();
        }
      },
    });
    if (isNew) made.push(about.title);
  }
  return made;
}
