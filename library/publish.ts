/*
 * Publishes one module from the command line, either by turning an untouched sample into its other
 * edition or by checking files and putting copies in their place. Sources are checked before
 * anything is copied, and the copies are finished and given their version as parts before they
 * replace the served files. The counts of changes come back along the same way to be printed.
 */
import { chmodSync, copyFileSync, existsSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { parseArgs } from 'node:util';
import Sqlite from 'better-sqlite3';
import { catalogueFormats } from '../src/content/catalogue-formats';
import { categoryKeys, type CategoryKey } from '../src/services/content-address';
import { Advice, command } from './command';
import { replaceFiles } from './made-files';
import type { ModuleAbout } from './module-about';
import { checkAddresses, checkModule } from './module-check';
import { moduleFiles, settleDatabase } from './module-files';
import { dateVersion, type VersionChanges } from './module-version';
import { nameRecordings } from './named-recordings';
import { findSample, isSample, publishOtherEdition } from './samples/make';

const usage = `Name a category (${categoryKeys.join(', ')}), the module's id, and the folder with its newer files.
Without a folder, the module that is there already is published as it is now, and named with --title, --shortname and
--language, as in "publish.ts bible 7 --title 'My Bible' --shortname MB --language en". A sample turns into its other edition.`;

await command('Publishing', async () => {
  const { values, positionals } = parseArgs({
    allowPositionals: true,
    options: {
      data: { type: 'string', default: '.data/library' },
      title: { type: 'string' },
      shortname: { type: 'string' },
      language: { type: 'string' },
    },
  });
  // Holds only the names that were given, since these options have no defaults; its number of keys
  // tells below whether any was.
  const { data, ...about } = values;
  const [category, number, from] = positionals as [CategoryKey, string, string?];
  const id = Number(number);
  // A missing id is tested as the text "undefined" and so fails here too.
  if (!categoryKeys.includes(category) || !/^\d{1,9}$/.test(number)) throw new Advice(usage);
  if (about.language && !/^[a-z]{2}$/.test(about.language))
    throw new Advice('A language is two letters, such as "en".');
  // A folder or a name means that the files themselves are to be published, even if the id is a
  // sample's.
  const sample = from || Object.keys(about).length ? undefined : findSample(category, id);
  const changes = await (sample && isSample(data, sample)
    ? publishOtherEdition(data, sample)
    : publishFiles(data, category, id, from ?? data, about));
  const counts = Object.entries(changes).map(([kind, count]) => `${count} ${kind}`);
  console.log(`Published ${category} ${id}${category === 'bible' ? '' : `: ${counts.join(', ')}`}`);
});

/** Whoever reads the module meanwhile keeps the old files until the new ones are whole. */
function publishFiles(
  data: string,
  category: CategoryKey,
  id: number,
  from: string,
  about: Partial<ModuleAbout>,
): Promise<VersionChanges> {
  const needed = Object.keys(catalogueFormats[category].files);
  // Leaves out optional files that aren't there, but stops at a missing one that the format needs.
  // The order stays that of moduleFiles, on which files[0] and the indexes below rely.
  const files = Object.entries(moduleFiles(category, id)).filter(([content, file]) => {
    const isThere = existsSync(join(from, file));
    if (!isThere && needed.includes(content)) throw new Advice(`There is no ${file} in ${resolve(from)}.`);
    return isThere;
  });
  try {
    checkModule(category, Object.fromEntries(files.map(([content, file]) => [content, join(from, file)])));
    checkAddresses(category, join(from, files[0][1]));
    // Comes before the copying, which takes the database file alone and would miss what still lies
    // in a log beside it.
    for (const [, file] of files) settleDatabase(join(from, file));
  } catch (e) {
    throw new Advice(`Nothing was published: ${(e as Error).message}.`);
  }
  // The source may be the served folder itself, as when a module is only named: it is then copied
  // into parts that replace it.
  return replaceFiles(
    files.map(([, file]) => join(data, file)),
    (parts) => {
      for (const [index, part] of parts.entries()) {
        copyFileSync(join(from, files[index][1]), part);
        // It has the rights of its source, which may be protected.
        chmodSync(part, 0o644);
        // Readers needn't be able to write beside it.
        new Sqlite(part).exec('PRAGMA journal_mode = DELETE').close();
      }
      const copies = Object.fromEntries(files.map(([content], index) => [content, parts[index]]));
      // Before the version is dated, so that newly found recordings count as changes. They are
      // looked for in the library's folder, wherever the files came from.
      nameRecordings(copies['module'], data, category, id);
      return dateVersion(data, category, id, copies, about);
    },
  );
}
