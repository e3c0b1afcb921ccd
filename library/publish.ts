import { copyFileSync, existsSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { parseArgs } from 'node:util';
import { catalogueFormats } from '../src/content/catalogue-formats';
import { categoryKeys, type CategoryKey } from '../src/services/content-address';
import { Advice, command } from './command';
import { replaceFiles } from './made-files';
import type { ModuleAbout } from './module-about';
import { moduleFiles } from './module-files';
import { dateVersion, type VersionChanges } from './module-version';
import { findSample, publishOtherEdition } from './samples/make';

const usage = `Name a category (${categoryKeys.join(', ')}), the module's id, and a folder with its newer files.
A sample module needs no folder: its other edition is published, as in "publish.ts songs 1".
A module that is there already is named with --title, --shortname and --language, as in
"publish.ts bible 7 --title 'My Bible' --shortname MB --language en"`;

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
  const { data, ...about } = values;
  const isNamed = Object.keys(about).length > 0;
  const [category, number, from = isNamed ? data : undefined] = positionals as [CategoryKey, string, string?];
  const id = Number(number);
  if (!categoryKeys.includes(category) || !/^\d{1,9}$/.test(number)) throw new Advice(usage);
  if (about.language && !/^[a-z]{2}$/.test(about.language))
    throw new Advice('A language is two letters, such as "en".');
  const sample = findSample(category, id);
  if (!from && !sample) throw new Advice(usage);
  const changes = await (from ? publishFiles(data, category, id, from, about) : publishOtherEdition(data, sample!));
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
  const files = Object.entries(moduleFiles(category, id)).filter(([content, file]) => {
    const isThere = existsSync(join(from, file));
    if (!isThere && needed.includes(content)) throw new Advice(`There is no ${file} in ${resolve(from)}.`);
    return isThere;
  });
  return replaceFiles(
    files.map(([, file]) => join(data, file)),
    (parts) => {
      for (const [index, part] of parts.entries()) copyFileSync(join(from, files[index][1]), part);
      return dateVersion(
        data,
        category,
        id,
        Object.fromEntries(files.map(([content], index) => [content, parts[index]])),
        about,
      );
    },
  );
}
