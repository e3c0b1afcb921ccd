import { createHash, type Hash } from 'node:crypto';
import { existsSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import Sqlite from 'better-sqlite3';
import { entryChanges } from '../src/content/entry-changes';
import type { CategoryKey } from '../src/services/content-address';
import { moduleTime, readAbout, writeAbout, type ModuleAbout } from './module-about';
import { mapped, moduleFiles, type ByContent } from './module-files';
import { ModuleFolder } from './module-folder';

/** The columns that name an entry, and the tables that hold its rows, by file. */
interface EntryTables {
  key: string[];
  tables: ByContent<string[]>;
}

const sermons: EntryTables = {
  key: ['datetime', 'id_translation'],
  tables: { module: ['sermons'], content: ['paragraphs'] },
};

/** Bibles are updated as a whole. */
const entryTables: Record<CategoryKey, EntryTables> = {
  bible: { key: [], tables: {} },
  message: sermons,
  kor: sermons,
  songs: { key: ['number'], tables: { module: ['songs', 'titles', 'verses'], musicsheets: ['musicsheets'] } },
  poems: { key: ['number'], tables: { module: ['poems', 'titles', 'verses'] } },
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
  const published = readPublished(folder, category, id) ?? before;
  const times = [before.about.lastmodified, published.about.lastmodified].filter((time) => time !== undefined);
  const lastmodified = timeAfter(times.sort().at(-1));
  // Music sheets may stay as they are.
  const entries = fingerprints(category, { ...presentFiles(folder, category, id), ...files });
  const changes = { added: 0, changed: 0, removed: 0 };
  for (const entry of published.entries.keys()) if (!entries.has(entry)) changes.removed++;
  const next: Version = { about: {}, entries, times: new Map() };

  const db = new Sqlite(files['module']);
  try {
    db.exec(`PRAGMA journal_mode = MEMORY; BEGIN; DROP TABLE IF EXISTS library_changes; CREATE TABLE ${entryChanges}`);
    next.about = { ...published.about, ...before.about, ...readAbout(db), ...about, lastmodified };
    writeAbout(db, next.about);
    const add = db.prepare('INSERT INTO library_changes VALUES (?, ?, ?)');
    for (const [entry, fingerprint] of entries) {
      // The served file may have been changed by hand since, and some apps have it from before, others from after that.
      const isSame = [published, before].every((version) => version.entries.get(entry) === fingerprint);
      if (!isSame) changes[published.entries.has(entry) ? 'changed' : 'added']++;
      const time = isSame ? (published.times.get(entry) ?? before.about.lastmodified!) : lastmodified;
      next.times.set(entry, time);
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

interface Version {
  about: Partial<ModuleAbout>;
  /** Fingerprints, and times of change as far as they were written down, by the values of the entry's key. */
  entries: Map<string, string>;
  times: Map<string, string>;
}

function presentVersion(folder: string, category: CategoryKey, id: number): Version {
  const files = presentFiles(folder, category, id);
  const none: Version = { about: {}, entries: new Map(), times: new Map() };
  if (!existsSync(files['module'])) return none;
  try {
    const { lastmodified } = new ModuleFolder(folder, category).readRecord(id);
    const db = new Sqlite(files['module'], { readonly: true });
    try {
      const known = db.prepare("SELECT 1 FROM sqlite_master WHERE name = 'library_changes'").get();
      const rows = known ? db.prepare('SELECT entry, translation, lastmodified FROM library_changes').raw().all() : [];
      const times = (rows as [string, string | null, string][]).map(([entry, translation, time]): [string, string] => [
        nameOf([entry, translation]),
        time,
      ]);
      return {
        about: { ...readAbout(db), lastmodified },
        entries: fingerprints(category, files),
        times: new Map(times),
      };
    } finally {
      db.close();
    }
  } catch (e) {
    console.error(
      `${files['module']} can't be read (${(e as Error).message}), so all of the new version counts as new`,
    );
    return none;
  }
}

/** What was published last, whatever has happened to the module's files since. */
const publishedFile = (folder: string, category: CategoryKey, id: number): string =>
  `${presentFiles(folder, category, id)['module']}.published`;

function readPublished(folder: string, category: CategoryKey, id: number): Version | undefined {
  const file = publishedFile(folder, category, id);
  if (!existsSync(file)) return undefined;
  const { about, entries, times } = JSON.parse(readFileSync(file, 'utf8'));
  return { about, entries: new Map(entries), times: new Map(times) };
}

function writePublished(folder: string, category: CategoryKey, id: number, { about, entries, times }: Version): void {
  const file = publishedFile(folder, category, id);
  writeFileSync(`${file}.part`, JSON.stringify({ about, entries: [...entries], times: [...times] }));
  renameSync(`${file}.part`, file);
}

const presentFiles = (folder: string, category: CategoryKey, id: number): ByContent<string> =>
  mapped(moduleFiles(category, id), (file) => join(folder, file));

/** Of all rows of each entry. */
function fingerprints(category: CategoryKey, files: ByContent<string>): Map<string, string> {
  const { key, tables } = entryTables[category];
  const hashes = new Map<string, Hash>();
  for (const [content, names] of Object.entries(tables)) {
    if (!existsSync(files[content])) continue;
    const db = new Sqlite(files[content], { readonly: true });
    try {
      for (const table of names) {
        const rows = db.prepare(`SELECT ${key.join(', ')}, * FROM ${table}`).raw();
        for (const row of rows.iterate()) {
          const entry = nameOf((row as unknown[]).slice(0, key.length));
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

const nameOf = (key: unknown[]): string =>
  key
    .filter((value) => value != null)
    .map(String)
    .join(' ');

/** Apps take only a later time for a newer version. */
function timeAfter(before: string | undefined): string {
  const now = moduleTime(new Date());
  if (before === undefined || now > before) return now;
  return moduleTime(new Date(Date.parse(`${before.replace(' ', 'T')}Z`) + 1000));
}
