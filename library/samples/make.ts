import { existsSync } from 'node:fs';
import { join } from 'node:path';
import Sqlite from 'better-sqlite3';
import { categoryKeys, type CategoryKey } from '../../src/services/content-address';
import { areAsMade, madeFrom, makeFiles, replaceFiles } from '../made-files';
import { writeAbout } from '../module-about';
import { moduleFiles, writeDatabases } from '../module-files';
import { ModuleFolder } from '../module-folder';
import { dateVersion, type VersionChanges } from '../module-version';
import { americanStandard } from './bibles/american-standard';
import { germanExcerpt } from './bibles/german-excerpt';
import { kingJames } from './bibles/king-james';
import { poemBook } from './poems/poem-samples';
import { makeRecordings } from './recordings/recordings';
import type { SampleModule } from './sample-module';
import { sermonSamples } from './sermons/sermon-samples';
import { songbook } from './songs/song-samples';
import type { Edition } from './source-text';

const samples = [kingJames, americanStandard, germanExcerpt, ...sermonSamples, songbook, poemBook];

/** To be raised with every change of the programs that write the modules. */
const version = 3;

/** Makes what is missing or out of date, and answers the titles of what it made. Somebody's own module stays. */
export async function makeSamples(folder: string, modules: SampleModule[] = samples): Promise<string[]> {
  const made: string[] = [];
  for (const module of modules) {
    const isNew = await makeFiles({
      files: pathsOf(folder, module),
      version,
      inputs: module.inputs,
      write: (parts) => void writeEdition(folder, module, 1, parts),
    });
    if (isNew) made.push(module.about.title);
    await makeRecordings(folder, module);
  }
  return made;
}

/** Samples come into folders that have nothing else: those that were removed from among own modules don't come back. */
export function samplesFor(folder: string): SampleModule[] {
  const isThere = (module: SampleModule) => existsSync(pathsOf(folder, module)[0]);
  return samples.every(isThere) || !hasOwnModules(folder) ? samples : samples.filter(isThere);
}

const hasOwnModules = (folder: string): boolean =>
  existsSync(folder) &&
  categoryKeys.some((category) =>
    [...new ModuleFolder(folder, category).versions().keys()].some((id) => !isSample(folder, { category, id })),
  );

export const findSample = (category: CategoryKey, id: number): SampleModule | undefined =>
  samples.find((module) => module.category === category && module.id === id);

export const isSample = (folder: string, module: Pick<SampleModule, 'category' | 'id'>): boolean =>
  areAsMade(pathsOf(folder, module));

/** Puts a sample's other edition in the place of the present one. */
export function publishOtherEdition(folder: string, module: SampleModule): Promise<VersionChanges> {
  const files = pathsOf(folder, module);
  const db = new Sqlite(files[0], { readonly: true });
  const present = db.pragma('user_version', { simple: true });
  db.close();
  return replaceFiles(files, (parts) => writeEdition(folder, module, present === 1 ? 2 : 1, parts), madeFrom(files));
}

const pathsOf = (folder: string, { category, id }: Pick<SampleModule, 'category' | 'id'>): string[] =>
  Object.values(moduleFiles(category, id)).map((file) => join(folder, file));

function writeEdition(folder: string, module: SampleModule, edition: Edition, parts: string[]): VersionChanges {
  const { category, id, about, write } = module;
  const contents = Object.keys(moduleFiles(category, id));
  const files = Object.fromEntries(contents.map((content, index) => [content, parts[index]]));
  writeDatabases(files, (databases) => {
    write(databases, edition);
    writeAbout(databases['module'], about);
    databases['module'].pragma(`user_version = ${edition}`);
  });
  return dateVersion(folder, category, id, files);
}
