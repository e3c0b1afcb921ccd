import { createHash, type Hash } from 'node:crypto';
import { existsSync, readFileSync, renameSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import Sqlite from 'better-sqlite3';
import { entryChanges } from '../src/content/entry-changes';
import type { CategoryKey } from '../src/services/content-address';
import { moduleTime, readAbout, writeAbout, type ModuleAbout } from './module-about';
import { mapped, moduleFiles, type ByContent } from './module-files';
import { ModuleFolder } from './module-folder';

/** The columns that name an entry, and the tables that hold its rows as they are read and as they are searched, by file. */
interface EntryTables {
  key: string[];
  tables: ByContent<string[]>;
  searched: ByContent<string[]>;
}

const sermons: EntryTables = {
  key: ['datetime', 'id_translation'],
  tables: { module: ['sermons'], content: ['paragraphs'] },
  searched: { search: ['paragraphs'] },
};
const searched = { module: ['verses_search'] };

/** Bibles are updated as a whole. */
const entryTables: Record<CategoryKey, EntryTables> = {
  bible: { key: [], tables: {}, searched: {} },
  message: sermons,
  kor: sermons,
  songs: {
    key: ['number'],
    tables: { module: ['songs', 'titles', 'verses'], musicsheets: ['musicsheets'] },
    searched,
  },
  poems: { key: ['number'], tables: { module: ['poems', 'titles', 'verses'] }, searched },
};

/** Numbers of entries. */
export interface VersionChanges {
  added: number;
  changed: number;
  removed: number;
}

/**
 * Dates files that are about to take the place of a module's present ones, and each of their entries by its last change,
 * so that apps which update the module are sent only what they lack. What is given about the module replaces what its
 * files say.
 */
export function dateVersion(
  folder: string,
  category: CategoryKey,
  id: number,
  files: ByContent<string>,
  about: Partial<ModuleAbout> = {},
): VersionChanges {
  const before = presentVersion(folder, category, id);
  const published = readPublished(folder, category, id, before.entries);
  const times = [before.about.lastmodified, published.about.lastmodified].filter((time) => time !== undefined);
  const lastmodified = timeAfter(times.sort().at(-1));
  // Music sheets may stay as they are.
  const entries = fingerprints(category, { ...presentFiles(folder, category, id), ...files });
  const changes = { added: 0, changed: 0, removed: 0 };
  for (const entry of published.entries.keys()) if (!entries.has(entry)) changes.removed++;
  const next: Published = { about: {}, entries: new Map() };

  const db = new Sqlite(files['module']);
  try {
    db.exec(`PRAGMA journal_mode = MEMORY; BEGIN; DROP TABLE IF EXISTS library_changes; CREATE TABLE ${entryChanges}`);
    next.about = { ...published.about, ...before.about, ...readAbout(db), ...about, lastmodified };
    writeAbout(db, next.about);
    const add = db.prepare('INSERT INTO library_changes VALUES (?, ?, ?)');
    for (const [entry, fingerprint] of entries) {
      // The served file may have been changed by hand since, and some apps have it from before, others from after that.
      const old = published.entries.get(entry);
      const isSame = [old?.fingerprint, before.entries.get(entry)].every((one) => one === fingerprint);
      if (!isSame) changes[old ? 'changed' : 'added']++;
      const time = isSame ? old!.time : lastmodified;
      next.entries.set(entry, { fingerprint, time });
      const [name, translation] = entry.split(' ');
      add.run(name, translation, time);
    }
    db.exec('COMMIT');
  } finally {
    db.close();
  }
  writePublished(folder, category, id, next);
  return changes;
}

/** What was published last, whatever has happened to the module's files since: of each entry, when it changed. */
interface Published {
  about: Partial<ModuleAbout>;
  entries: Map<string, { fingerprint: string; time: string }>;
}

const publishedFile = (folder: string, category: CategoryKey, id: number): string =>
  `${presentFiles(folder, category, id)['module']}.published`;

function readPublished(folder: string, category: CategoryKey, id: number, present: Map<string, string>): Published {
  const file = publishedFile(folder, category, id);
  if (!existsSync(file)) return { about: {}, entries: new Map() };
  const { about, entries } = JSON.parse(readFileSync(file, 'utf8'));
  const published: Published = { about, entries: new Map(entries) };
  // Older releases took no fingerprints of what is searched. Where the files are newer, but no text is, that has changed.
  const same = [...published.entries].filter(([entry, old]) => present.get(entry)?.startsWith(`${old.fingerprint} `));
  const areTextsSame = [present, published.entries].every(({ size }) => size === same.length);
  const isNewer = (path: string) => existsSync(path) && statSync(path).mtimeMs > statSync(file).mtimeMs;
  const isSearchNewer = areTextsSame && Object.values(presentFiles(folder, category, id)).some(isNewer);
  if (!isSearchNewer) for (const [entry, old] of same) old.fingerprint = present.get(entry)!;
  return published;
}

function writePublished(folder: string, category: CategoryKey, id: number, { about, entries }: Published): void {
  const file = publishedFile(folder, category, id);
  writeFileSync(`${file}.part`, JSON.stringify({ about, entries: [...entries] }));
  renameSync(`${file}.part`, file);
}

/** What is served now. */
function presentVersion(folder: string, category: CategoryKey, id: number) {
  const files = presentFiles(folder, category, id);
  const none = { about: {} as Partial<ModuleAbout>, entries: new Map<string, string>() };
  if (!existsSync(files['module'])) return none;
  try {
    const { lastmodified } = new ModuleFolder(folder, category).readRecord(id);
    const db = new Sqlite(files['module'], { readonly: true });
    const about = { ...readAbout(db), lastmodified };
    db.close();
    return { about, entries: fingerprints(category, files) };
  } catch (e) {
    console.error(`All of the new version counts as new, since the present one can't be read: ${(e as Error).message}`);
    return none;
  }
}

const presentFiles = (folder: string, category: CategoryKey, id: number): ByContent<string> =>
  mapped(moduleFiles(category, id), (file) => join(folder, file));

/** Of all rows of each entry: as it is read, and behind a blank as it is searched. */
function fingerprints(category: CategoryKey, files: ByContent<string>): Map<string, string> {
  const { key, tables, searched } = entryTables[category];
  const searches = hashesOf(key, searched, files);
  return new Map(
    Array.from(hashesOf(key, tables, files), ([entry, hash]) => [entry, `${hash} ${searches.get(entry) ?? ''}`]),
  );
}

function hashesOf(key: string[], tables: ByContent<string[]>, files: ByContent<string>): Map<string, string> {
  const hashes = new Map<string, Hash>();
  for (const [content, names] of Object.entries(tables)) {
    if (!existsSync(files[content])) continue;
    const db = new Sqlite(files[content], { readonly: true });
    try {
      for (const table of names) {
        const rows = db.prepare(`SELECT ${key.join(', ')}, * FROM ${table}`).raw();
        for (const row of rows.iterate()) {
          const place = (row as unknown[]).slice(0, key.length);
          if (place.includes(null)) continue;
          const entry = place.join(' ');
          if (!hashes.has(entry)) hashes.set(entry, createHash('sha256'));
          hashes.get(entry)!.update(JSON.stringify(row));
        }
      }
    } finally {
      db.close();
    }
  }
  return new Map([...hashes].map(([entry, hash]) => [entry, hash.digest('base64')]));
}

/** Apps take only a later time for a newer version. */
function timeAfter(before: string | undefined): string {
  const now = moduleTime(new Date());
  if (before === undefined || now > before) return now;
  return moduleTime(new Date(Date.parse(`${before.replace(' ', 'T')}Z`) + 1000));
}
