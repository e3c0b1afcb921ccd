import { type Dirent, readdirSync } from 'node:fs';
import { join } from 'node:path';
import Sqlite from 'better-sqlite3';
import type { CategoryKey } from '../src/services/content-address';
import { recordingFile } from './recordings';

/** Where a module says of each text whether it can be heard: in the column `audiourl`, of which only emptiness counts. */
const sermons = { table: 'sermons', place: ['datetime', 'id_translation'] };
const entries = { table: 'titles', place: ['number', 'language_code'] };
const texts: Partial<Record<CategoryKey, typeof sermons>> = {
  message: sermons,
  kor: sermons,
  songs: entries,
  poems: entries,
};
/** Stands for a recording that was found beside the module. */
const found = 'beside the module';

/** Lets the apps offer the recordings that lie beside a module, and those no more that have gone. */
export function nameRecordings(file: string, data: string, category: CategoryKey, id: number): void {
  const text = texts[category];
  if (!text) return;
  const db = new Sqlite(file);
  db.exec('PRAGMA journal_mode = MEMORY; BEGIN');
  db.prepare(`UPDATE ${text.table} SET audiourl = '' WHERE audiourl = ?`).run(found);
  const name = db.prepare(`UPDATE ${text.table} SET audiourl = ? WHERE ${unnamed(text)}`);
  for (const place of recordings(data, category, id)) name.run(found, ...place);
  db.exec('COMMIT').close();
}

/** How many recordings nobody is offered, since the module was published without them. */
export function countUnnamed(file: string, data: string, category: CategoryKey, id: number): number {
  const text = texts[category];
  const places = text ? recordings(data, category, id) : [];
  if (!text || !places.length) return 0;
  const db = new Sqlite(file, { readonly: true });
  const find = db.prepare(`SELECT 1 FROM ${text.table} WHERE ${unnamed(text)}`);
  const count = places.filter((place) => find.get(...place)).length;
  db.close();
  return count;
}

const unnamed = ({ place }: typeof sermons) =>
  ["IFNULL(audiourl, '') = ''", ...place.map((column) => `CAST(${column} AS TEXT) = ?`)].join(' AND ');

/** By entry and translation. */
function recordings(data: string, category: CategoryKey, id: number): [string, string][] {
  const folder = join(data, recordingFile(category, id));
  return listed(folder)
    .filter((entry) => entry.isDirectory())
    .flatMap(({ name }) =>
      listed(join(folder, name)).map((file): [string, string] => [name, file.name.replace(/\.\w+$/, '')]),
    );
}

function listed(folder: string): Dirent[] {
  try {
    return readdirSync(folder, { withFileTypes: true });
  } catch (e) {
    if ((e as NodeJS.ErrnoException).code === 'ENOENT') return [];
    throw e;
  }
}
