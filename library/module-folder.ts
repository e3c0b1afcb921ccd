import { readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';
import Sqlite from 'better-sqlite3';
import { FolderDatabases } from '../host/folder-databases';
import { catalogueFormats, moduleFileName, type CatalogueFormat } from '../src/content/catalogue-formats';
import type { ModuleFiles } from '../src/content/module-database';
import type { ModuleRecord } from '../src/content/module-record';
import type { ModuleShelf } from '../src/content/module-source';
import type { CategoryKey } from '../src/services/content-address';
import { SqliteDatabase } from '../src/services/storage/sqlite';
import { withDefaults } from './default-modules';
import { moduleTime, readAbout } from './module-about';

/** What a module's own tables say for the lists. */
const contents: Record<CategoryKey, { entries?: string; languages?: string }> = {
  bible: {},
  message: { entries: 'SELECT COUNT(DISTINCT datetime) FROM sermons' },
  kor: { entries: 'SELECT COUNT(DISTINCT datetime) FROM sermons' },
  songs: { entries: 'SELECT COUNT(*) FROM songs', languages: 'SELECT DISTINCT language_code FROM titles' },
  poems: { entries: 'SELECT COUNT(*) FROM poems', languages: 'SELECT DISTINCT language_code FROM titles' },
};

interface FilesState {
  /** Another text after every change. */
  version: string;
  size: number;
  changed: Date;
  /** Whether the file that is fetched apart is there too. */
  complete: boolean;
}

/** The modules of one category in a folder of module files, which may be replaced at any time by newer ones. */
export class ModuleFolder implements ModuleShelf {
  private readonly format: CatalogueFormat;
  private readonly databases: FolderDatabases;
  /** What was read of each module. A damaged one has no record. */
  private readonly read = new Map<number, { version: string; record?: ModuleRecord }>();

  constructor(
    private readonly folder: string,
    private readonly category: CategoryKey,
  ) {
    this.format = catalogueFormats[category];
    this.databases = new FolderDatabases(folder, { readonly: true });
  }

  /** In their listing order. */
  async list(): Promise<ModuleRecord[]> {
    const main = new RegExp(`^${this.format.name}(\\d+)\\.db$`);
    const ids = readdirSync(this.folder).flatMap((name) => main.exec(name)?.[1] ?? []);
    const records = ids.map((id) => this.record(Number(id))).filter((record) => record !== undefined);
    const place = (record: ModuleRecord) => this.format.order.map((field) => String(record[field])).join('\0');
    return withDefaults(records.sort((a, b) => (place(a) < place(b) ? -1 : 1)));
  }

  async openFiles(id: number): Promise<ModuleFiles> {
    const files: Record<string, SqliteDatabase> = {};
    for (const [content, suffix] of Object.entries(this.format.files)) {
      files[content] = await SqliteDatabase.create(this.databases, moduleFileName(this.format, id, suffix));
    }
    return files;
  }

  /** Nothing while one of the module's files is missing. */
  state(id: number): FilesState | undefined {
    const { files, extraFile } = this.format;
    const stat = (suffix: string) =>
      statSync(join(this.folder, moduleFileName(this.format, id, suffix)), { throwIfNoEntry: false });
    const extra = extraFile && stat(extraFile.suffix);
    const stats = Object.values(files)
      .map(stat)
      .filter((found) => found !== undefined);
    if (stats.length < Object.keys(files).length) return undefined;
    return {
      version: [...stats, extra].map((found) => `${found?.ino}:${found?.mtimeMs}:${found?.size}`).join(),
      size: stats.reduce((sum, { size }) => sum + size, 0),
      changed: new Date(Math.max(...stats.map(({ mtimeMs }) => mtimeMs))),
      complete: extra !== undefined,
    };
  }

  private record(id: number): ModuleRecord | undefined {
    const state = this.state(id);
    if (!state) return undefined;
    const known = this.read.get(id);
    if (known?.version === state.version) return known.record;
    let record: ModuleRecord | undefined;
    try {
      record = this.readRecord(id, state);
    } catch (e) {
      console.error(`${moduleFileName(this.format, id)} can't be read and isn't listed: ${(e as Error).message}`);
    }
    this.read.set(id, { version: state.version, record });
    return record;
  }

  private readRecord(id: number, state: FilesState): ModuleRecord {
    const name = moduleFileName(this.format, id);
    const db = new Sqlite(join(this.folder, name), { readonly: true });
    try {
      const about = readAbout(db);
      const { entries, languages } = contents[this.category];
      const present = languages ? (db.prepare(languages).pluck().all() as string[]) : undefined;
      return {
        id,
        title: about.title ?? name,
        shortname: this.format.columns.shortname && (about.shortname ?? name),
        language: about.language ?? present?.[0] ?? 'en',
        languages: present,
        lastmodified: about.lastmodified ?? moduleTime(state.changed),
        entries: entries ? (db.prepare(entries).pluck().get() as number) : undefined,
        size: state.size,
        default: about.default_for?.split(',') ?? [],
        musicsheets: this.format.extraFile && state.complete,
      };
    } finally {
      db.close();
    }
  }
}
