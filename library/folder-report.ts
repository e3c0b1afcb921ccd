import { readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { catalogueFormats } from '../src/content/catalogue-formats';
import { categoryKeys, type CategoryKey } from '../src/services/content-address';
import { mapped, moduleFiles } from './module-files';
import { ModuleFolder } from './module-folder';
import { countUnnamed } from './named-recordings';
import { newsFile, readNews } from './news-file';

/** In ms. What changes in between may still be arriving. */
const calm = 2_000;

/** What the library and its readers write here, and what is hidden or unfinished. */
const otherFiles = /^\.|\.(made|published|part|jsonl)$|-(journal|wal|shm)$|^(subscribers\.txt|alerts\.json)$/;

/** Says what is served from a folder and what isn't, and why: now, and whenever the folder has changed. */
export function reportFolder(data: string, say: (line: string) => void): void {
  let told = new Set<string>();
  let toldAt: string | undefined;
  let last = stateOf(data);
  const look = () => {
    const now = stateOf(data);
    if (now === last && now !== toldAt) {
      const lines = describeFolder(data);
      for (const line of lines) if (!told.has(line)) say(line);
      told = new Set(lines);
      toldAt = now;
    }
    last = now;
  };
  look();
  setInterval(() => {
    try {
      look();
    } catch (e) {
      // A disk that is away for a while keeps nobody from what else is served.
      if (!told.has(String(e))) say(String(e));
      told = new Set([String(e)]);
      toldAt = undefined;
    }
  }, calm).unref();
}

const stateOf = (data: string): string =>
  filesIn(data)
    .map((name) => {
      const stat = statSync(join(data, name), { throwIfNoEntry: false });
      return [name, stat?.ino, stat?.mtimeMs, stat?.size].join(' ');
    })
    .join('\n');

const filesIn = (data: string): string[] =>
  readdirSync(data, { withFileTypes: true })
    .filter((entry) => !entry.isDirectory())
    .map(({ name }) => name)
    .filter((name) => name === newsFile || !otherFiles.test(name));

/** A line for each module, for each other file, and for each of the news that can't be shown. */
export function describeFolder(data: string): string[] {
  const lines: string[] = [];
  const known = new Set([newsFile]);
  for (const category of categoryKeys) {
    for (const [id, record] of new ModuleFolder(data, category).read()) {
      const files = moduleFiles(category, id);
      for (const file of Object.values(files)) known.add(file);
      if (record instanceof Error) {
        lines.push(`Not served: ${category} ${id}, since ${record.message}`);
        continue;
      }
      lines.push(`Serving ${category} ${id}, "${record.title}" of ${record.lastmodified}`);
      const paths = mapped(files, (file) => join(data, file));
      const unnamed = countUnnamed(paths['module'], data, category, id);
      if (unnamed)
        lines.push(`${category} ${id} doesn't offer ${unnamed} of its recordings yet: publish it again to add them`);
    }
  }
  for (const file of filesIn(data))
    if (!known.has(file)) lines.push(`Not served: ${file}, since ${reason(data, file)}`);
  if (!lines.length) lines.push(`There are no modules in ${data}`);
  return [...lines, ...readNews(data).faults];
}

function reason(data: string, file: string): string {
  const [, name, id] = /^([a-z]+)(\d{1,9})[a-z]?\.db$/.exec(file) ?? [];
  const isNamed = (category: CategoryKey) => name === catalogueFormats[category].name;
  const category = categoryKeys.find(isNamed) ?? categoryKeys.find((key) => name === key);
  if (!category) return 'modules are named as in "bible7.db"';
  const { module, ...others } = moduleFiles(category, Number(id));
  if (!isNamed(category)) return `${category} are named as in "${module}"`;
  const present = new Set(readdirSync(data));
  const missing = [module, ...Object.values(others)].find((needed) => !present.has(needed));
  return missing ? `${missing} is missing` : `no module of ${category} has such a file`;
}
