import type { Databases } from '../platform/databases';
import { unfinished, type Files } from '../platform/files';
import type { BackendService } from '../services/backend';
import type { LoggerService } from '../services/logger';
import { SqliteDatabase } from '../services/storage/sqlite';
import { moduleFileName, type CatalogueFormat } from './catalogue-formats';
import { assertTables, heldTypes } from './open-files';
import { downloadPercent, type Progress } from './progress';

export interface CatalogueNeeds {
  databases: Databases;
  files: Files;
  backendService: BackendService;
  loggerService: LoggerService;
}

const stored = (file: string) => `databases/${file}`;
/** Where a new file waits until it takes the place of the old one. */
const arriving = (file: string) => `new-${file}`;

/** The database files of a category, and the new ones that wait beside them. */
export class CatalogueFiles {
  /** Two windows may fetch the same module at once. */
  private readonly ownParts = Math.random().toString(36).slice(2);

  constructor(
    private readonly format: CatalogueFormat,
    private readonly needs: CatalogueNeeds,
  ) {}

  /** Fetches some of a module's files, all or none, and makes sure that they can be opened. */
  async fetch(id: number, suffixes: string[], progress?: Progress, size?: number): Promise<void> {
    const { files, backendService, loggerService } = this.needs;
    const percent = downloadPercent(suffixes.length, size);
    const names = suffixes.map((suffix) => arriving(moduleFileName(this.format, id, suffix)));
    try {
      for (const [index, name] of names.entries()) {
        const address = `${backendService.cloudExportURL()}${this.format.name}/${id}${suffixes[index]}.db`;
        await files.download(address, stored(this.part(name)), progress && percent(progress));
        await this.check(this.part(name));
      }
      for (const name of names) await files.move(stored(this.part(name)), stored(name));
    } catch (e) {
      for (const name of names) {
        await files.remove(stored(this.part(name))).catch((failure: unknown) => loggerService.error(failure));
      }
      throw e;
    }
  }

  /** Puts the fetched file in the place of the old one, whose connection is closed. */
  async replace(name: string): Promise<void> {
    const { files } = this.needs;
    // One that isn't there was moved before a kill.
    if (!(await files.exists(stored(arriving(name))))) return;
    // Left by an interrupted write, it would be applied to the new file.
    await files.remove(stored(`${name}-journal`));
    await files.move(stored(arriving(name)), stored(name)).catch(async (e: unknown) => {
      // Else another window, which had fetched it too, was faster.
      if (await files.exists(stored(arriving(name)))) throw e;
    });
  }

  async remove(name: string): Promise<void> {
    await this.needs.files.remove(stored(`${name}-journal`));
    await this.needs.files.remove(stored(name));
  }

  async isDatabase(name: string): Promise<boolean> {
    const { files } = this.needs;
    return (await files.exists(stored(name))) && (await files.isDatabase(stored(name)));
  }

  /** A part doesn't outlive the app: without the module's other files it is of no use. */
  private part(name: string): string {
    return `${this.ownParts}-${name}${unfinished}`;
  }

  private async check(name: string): Promise<void> {
    if (!(await this.isDatabase(name))) throw new Error(`${name} is no database`);
    const db = await SqliteDatabase.create(this.needs.databases, name);
    try {
      const types = await db.all(heldTypes);
      assertTables(
        types.map(({ type }) => type as string),
        name,
      );
    } finally {
      await db.close();
    }
  }
}
