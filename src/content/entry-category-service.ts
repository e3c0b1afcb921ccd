import { addressFields, type AddressValue } from '../services/content-address';
import { placeholders, type SqliteUpgrade } from '../services/storage/sqlite';
import { StoredChoice } from '../services/stored-choice';
import type { ModulesAndEntriesMeta } from './category-service';
import type { ModuleRecord } from './module-record';
import type { Progress } from './progress';
import { requestJson } from './reader-api';
import { RecordedCategoryService, type RecordedModule, type RecordingAddress } from './recorded-category-service';

/** Addresses of entries: of a sermon its date code and translation, of a song or poem its number. */
export interface ChangedEntries {
  removed: AddressValue[][];
  changed: AddressValue[][];
}

export interface EntryModule extends RecordedModule {
  /** Forgets what it keeps in memory: its files have changed. */
  forget(): void;
}

/** Seconds for which an entry that an update changed is marked as new. */
const newFor = 86_400;
const now = () => Date.now() / 1000;

/** A category whose updates bring single entries, which are then marked as new for a day. */
export abstract class EntryCategoryService<
  Module extends EntryModule = EntryModule,
  Meta extends ModulesAndEntriesMeta = ModulesAndEntriesMeta,
  Update = unknown,
> extends RecordedCategoryService<Module, Meta> {
  private readonly newEntries = new StoredChoice<boolean>(this.needs.values, `${this.category}HomeNewEntries`, true);
  readonly toggleNewEntriesVisibility$ = this.newEntries.changes$;

  /** Whether the home page puts new entries first. */
  get showNewEntries(): boolean {
    return this.newEntries.value;
  }
  set showNewEntries(on: boolean) {
    this.newEntries.value = on;
  }

  override async updateModule(module: ModuleRecord, progress?: Progress): Promise<void> {
    if (!this.catalogue) return;
    const { removed, changed } = await this.changeModules(() => this.updateEntries(module, progress));
    const fields = addressFields[this.category];
    const notify = (entry: AddressValue[], type: 'delete' | 'update') => {
      const contentParams = Object.fromEntries(entry.map((value, index) => [fields[index], value]));
      this.contentUpdated.next({ moduleId: [module.id], contentParams, type });
    };
    for (const entry of removed) notify(entry, 'delete');
    for (const entry of changed) notify(entry, 'update');
  }

  /** Fetches all that the answer to the request for an update names, so that writing it waits for nobody. */
  protected abstract fetchUpdate(module: ModuleRecord, answer: any, progress?: Progress): Promise<Update>;

  /** Writes it into the module's files, whose tables stand under the names in `catalogueFormats`. */
  protected abstract writeUpdate(db: SqliteUpgrade, update: Update): Promise<ChangedEntries>;

  /** The next part of the address of each entry of a module that is still new, below the part given. */
  protected async getNewEntries(moduleId: number, ...entry: AddressValue[]): Promise<AddressValue[]> {
    if (!this.catalogue) return [];
    const db = await this.catalogue.getDatabase();
    await db.query('DELETE FROM updates WHERE updated < ?', [now() - newFor]);
    const columns = this.catalogue.format.updated!;
    const places = columns.slice(0, entry.length).map((column) => ` AND ${column} = ?`);
    const next = columns[entry.length];
    const sql = `SELECT ${next} FROM updates WHERE module = ?${places.join('')}`;
    return (await db.all(sql, [moduleId, ...entry])).map((row) => row[next] as AddressValue);
  }

  private async updateEntries(module: ModuleRecord, progress?: Progress): Promise<ChangedEntries> {
    const catalogue = this.catalogue!;
    const version = encodeURIComponent(module.lastmodified);
    const address = `${this.needs.backendService.cloudReaderMobileURL()}${this.category}/updates/${module.id}/${version}`;
    const update = await this.fetchUpdate(module, await requestJson(address), progress);
    const outdated: RecordingAddress[] = [];
    const entries = await catalogue.writeModule(module.id, async (db) => {
      const written = await this.writeUpdate(db, update);
      const places = placeholders(['module', ...catalogue.format.updated!, 'updated']);
      for (const entry of written.changed) {
        await db.query(`REPLACE INTO updates VALUES (${places})`, [module.id, ...entry, now()]);
      }
      for (const entry of [...written.removed, ...written.changed]) {
        outdated.push(...(await this.unlist(db, module.id, entry)));
      }
      await catalogue.writeRow(db, module.new!);
      return written;
    });
    this.source.forgetModules();
    this.forgetMeta(module.id);
    const opened = await this.source.openedModule(module.id)?.catch(() => undefined);
    opened?.forget();
    for (const entry of entries.removed) if (this.isLoaded(module.id, entry)) this.player.loadAudio();
    // Only now: had the update failed, the recordings would still belong to their entries.
    for (const recording of outdated) {
      await this.deleteMediaTranslation(module.id, ...recording).catch((e: unknown) =>
        this.needs.loggerService.error(e),
      );
    }
    return entries;
  }
}
