import { readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';
import Sqlite from 'better-sqlite3';
import { FolderDatabases } from '../host/folder-databases';
import { catalogueFormats, moduleFileName, type CatalogueFormat } from '../src/content/catalogue-formats';
import type { ModuleRecord } from '../src/content/module-record';
import type { ModuleShelf } from '../src/content/module-source';
import { openFiles, type ModuleFiles } from '../src/content/open-files';
import type { CategoryKey } from '../src/services/content-address';
import { SqliteDatabase } from '../src/services/storage/sqlite';
import { withDefaults } from './default-modules';
import { moduleTime, readAbout } from './module-about';
import { checkModule } from './module-check';
import { mapped, moduleFiles } from './module-files';

/** The one that the module names as its own first, since it gives the titles; then the most frequent ones. */
const languages = `SELECT language_code FROM titles WHERE language_code IS NOT NULL
  GROUP BY 1 ORDER BY language_code <> ?, COUNT(*) DESC, 1`;

/** What a module's own tables say for the lists. */
const contents: Record<CategoryKey, { entries?: string; languages?: string }> = {
  bible: {},
  message: { entries: 'SELECT COUNT(DISTINCT datetime) FROM sermons' },
  kor: { entries: 'SELECT COUNT(DISTINCT datetime) FROM sermons' },
  songs: { entries: 'SELECT COUNT(number) FROM songs', languages },
  poems: { entries: 'SELECT COUNT(number) FROM poems', languages },
};

/** The modules of one category in a folder of module files, which may be replaced at any time by newer ones. */
export class ModuleFolder implements ModuleShelf {
  private readonly format: CatalogueFormat;
  private readonly databases: FolderDatabases;

  constructor(
    private readonly folder: string,
    private readonly category: CategoryKey,
  ) {
    this.format = catalogueFormats[category];
    this.databases = new FolderDatabases(folder, { readonly: true });
  }

  /** In their listing order, without those that can't be served. */
  async list(): Promise<ModuleRecord[]> {
    const records = [...this.read().values()].filter((record): record is ModuleRecord => !(record instanceof Error));
    const place = (record: ModuleRecord) => this.format.order.map((field) => String(record[field])).join('\0');
    return withDefaults(records.sort((a, b) => (place(a) < place(b) ? -1 : 1)));
  }

  /** Of each module that has all its files, or why it can't be served. */
  read(): Map<number, ModuleRecord | Error> {
    const read = (id: number) => {
      try {
        return this.readRecord(id);
      } catch (e) {
        return e as Error;
      }
    };
    return new Map([...this.versions().keys()].map((id) => [id, read(id)]));
  }

  openFiles(id: number): Promise<ModuleFiles> {
    return openFiles(this.databases, this.format, id);
  }

  async openExtraFile(id: number): Promise<SqliteDatabase | undefined> {
    const suffix = this.format.extraFile?.suffix;
    return suffix && this.stat(id, suffix)
      ? SqliteDatabase.create(this.databases, this.fileName(id, suffix))
      : undefined;
  }

  /** The modules that have all their files, each with a text that changes with any of them. */
  versions(): Map<number, string> {
    const { name, files, extraFile } = this.format;
    const main = new RegExp(`^${name}(\\d{1,9})\\.db$`);
    const ids = readdirSync(this.folder).flatMap((file) => main.exec(file)?.[1] ?? []);
    const versions = new Map<number, string>();
    for (const id of ids.map(Number)) {
      const stats = Object.values(files).map((suffix) => this.stat(id, suffix));
      if (stats.includes(undefined)) continue;
      if (extraFile) stats.push(this.stat(id, extraFile.suffix));
      versions.set(id, stats.map((stat) => `${stat?.ino} ${stat?.mtimeMs} ${stat?.size}`).join());
    }
    return versions;
  }

  readRecord(id: number): ModuleRecord {
    const stats = Object.values(this.format.files).map((suffix) => this.stat(id, suffix)!);
    checkModule(
      this.category,
      mapped(moduleFiles(this.category, id), (file) => join(this.folder, file)),
    );
    const db = new Sqlite(join(this.folder, this.fileName(id)), { readonly: true });
    try {
      const about = readAbout(db);
      const { entries, languages } = contents[this.category];
      const present = languages
        ? (db
            .prepare(languages)
            .pluck()
            .all(about.language ?? '') as string[])
        : undefined;
      return {
        id,
        title: about.title ?? this.fileName(id),
        shortname: this.format.columns.shortname && (about.shortname ?? this.fileName(id)),
        language: about.language ?? present?.[0] ?? 'en',
        languages: present,
        lastmodified: about.lastmodified ?? moduleTime(new Date(Math.max(...stats.map(({ mtimeMs }) => mtimeMs)))),
        entries: entries ? (db.prepare(entries).pluck().get() as number) : undefined,
        size: stats.reduce((sum, { size }) => sum + size, 0),
        default: about.default_for?.split(',') ?? [],
        musicsheets: this.format.extraFile && this.stat(id, this.format.extraFile.suffix) !== undefined,
      };
    } finally {
      db.close();
    }
  }

  private fileName = (id: number, suffix = '') => moduleFileName(this.format, id, suffix);

  private stat(id: number, suffix: string) {
    return statSync(join(this.folder, this.fileName(id, suffix)), { throwIfNoEntry: false });
  }
}
