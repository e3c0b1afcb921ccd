import { closeSync, existsSync, openSync, readSync } from 'node:fs';
import { join } from 'node:path';
import type { CategoryKey } from '../../src/services/content-address';
import { Advice } from '../command';
import { makeFiles, replaceFiles } from '../made-files';
import { writeAbout } from '../module-about';
import { moduleFiles, writeDatabases } from '../module-files';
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
const version = 2;

/** Makes what is missing or out of date, and answers the titles of what it made. */
export async function makeSamples(folder: string, modules: SampleModule[] = samples): Promise<string[]> {
  const made: string[] = [];
  for (const module of modules) {
    const files = pathsOf(folder, module);
    if (presentEdition(files[0]) === 0) continue;
    const isNew = await makeFiles({
      files,
      version,
      inputs: module.inputs,
      write: (parts) => void writeEdition(folder, module, 1, parts),
    });
    if (isNew) made.push(module.about.title);
    await makeRecordings(folder, module);
  }
  return made;
}

export const findSample = (category: CategoryKey, id: number): SampleModule | undefined =>
  samples.find((module) => module.category === category && module.id === id);

/** Puts a sample's other edition in the place of the present one. */
export function publishOtherEdition(folder: string, module: SampleModule): Promise<VersionChanges> {
  const files = pathsOf(folder, module);
  const present = presentEdition(files[0]);
  if (!present) throw new Advice(`${files[0]} is no sample module. Name a folder with its newer files.`);
  return replaceFiles(files, (parts) => writeEdition(folder, module, present === 1 ? 2 : 1, parts));
}

/** 0 for somebody's own module that has taken the place of a sample: it stays. */
function presentEdition(file: string): number | undefined {
  if (!existsSync(file)) return undefined;
  const header = Buffer.alloc(64);
  const opened = openSync(file, 'r');
  readSync(opened, header);
  closeSync(opened);
  // Where an SQLite file keeps the number that is its user's own.
  return header.readUInt32BE(60);
}

const pathsOf = (folder: string, { category, id }: SampleModule): string[] =>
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
