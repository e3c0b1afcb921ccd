/*
 * Keeps the recordings of a category's entries on the device: lists them for the media screens,
 * downloads them and deletes them. A recording counts as saved when it has both a row in the
 * catalogue's table `media` and a file at `recordingFile`. Lists and downloads start from
 * `recordingsOf`, which compares what the module offers with rows and files; whole modules and
 * entries are then fetched one recording at a time. The player changes between the online and the
 * local source when it has the recording loaded, and listeners learn of finished downloads and
 * deletions through `contentMediaUpdated`.
 */
import { addressFields, contentParamsKey, makeContentParams } from '../services/content-address';
import type { AddressValue, CategoryKey, ContentParams } from '../services/content-address';
import { asMarkup } from '../services/mark-text';
import type { GlobalPlayerService } from '../services/player/global-player';
import type { SqliteDatabase, SqliteUpgrade } from '../services/storage/sqlite';
import { catalogueFormats } from './catalogue-formats';
import { CategoryService, type ContentNeeds, type ModulesAndEntriesMeta } from './category-service';
import type { ModuleDatabase } from './module-database';
import type { MediaListItem, ModuleRecord } from './module-record';
import { recordingFile } from './paths';
import { wholePercent, type Progress } from './progress';

/** A recording that the online side has, of one translation of an entry. */
export interface Recording {
  /** The address: a sermon's date code, or the number of a song or poem; and its translation or language. */
  entry: AddressValue;
  translation: AddressValue;
  /** The entry's title in this translation. */
  title: string;
  /** How the list of the entry's translations shows it. */
  translationTitle: string;
}

/**
 * The order is that of the two columns in `place` and of the last arguments of `recordingFile`,
 * into which such a pair is spread.
 */
export type RecordingAddress = [entry: AddressValue, translation: AddressValue];

/** The list of saved recordings keeps a date code of digits alone as a number, so "0412" is 412 there. */
const asListed = (value: AddressValue): string => String(value).replace(/^0+(?=\d+$)/, '');

/** Nor would the next recordings come: there is no room, or nobody answers. The user waits behind a covered screen. */
const endsAll = /ENOSPC|ENETUNREACH|ENOTFOUND|EAI_AGAIN|ECONNREFUSED|fallen silent/;

export interface RecordedModule extends ModuleDatabase {
  /** In the order of the entries, and of the translations within each. */
  getRecordings(): Promise<Recording[]>;
}

/** A category whose entries can have recordings: played online, or saved on this device. */
export abstract class RecordedCategoryService<
  Module extends RecordedModule = RecordedModule,
  Meta extends ModulesAndEntriesMeta = ModulesAndEntriesMeta,
> extends CategoryService<Module, Meta> {
  /**
   * The two columns of `media` that hold the entry and its translation, in this order; `condition`
   * takes as many of them as an address has parts. The category's format must have `recorded`,
   * since the assertion checks nothing when the program runs.
   */
  private readonly place = catalogueFormats[this.category].recorded!;

  constructor(
    category: CategoryKey,
    needs: ContentNeeds,
    protected readonly player: GlobalPlayerService,
  ) {
    super(category, needs);
  }

  /**
   * The list is asked first, because a download that was cut off between its file and its row
   * leaves a file that does not count.
   */
  async checkAudioDownloaded(moduleId: number, params: ContentParams): Promise<boolean> {
    const place = this.unit(params);
    if (!(await this.saved(moduleId, ...place)).length) return false;
    // A file that someone removed is played online.
    return this.needs.files.exists(recordingFile(this.category, moduleId, ...place));
  }

  async getMediaModules(): Promise<MediaListItem[]> {
    if (!this.catalogue) return [];
    const items: MediaListItem[] = [];
    for (const module of await this.getModules()) {
      const { id, language } = module;
      // A module that cannot be read is logged and listed all the same, so that it does not hide
      // the others.
      const { recordings, saved } = await this.recordingsOf(id).catch(async (e: unknown) => {
        this.needs.loggerService.error(e);
        // Those of a damaged module can still be deleted.
        const listed = await this.saved(id);
        // Both counts are equal here, so the item offers no download, and offers deletion as soon
        // as one row is listed.
        return { recordings: listed, saved: new Set(listed) };
      });
      items.push({ id, language, ...this.item(this.mediaTitle(module), recordings.length, saved.size) });
    }
    return items.sort((a, b) => (a.title < b.title ? -1 : 1));
  }

  /** Markup; the modules are listed in its order. */
  protected mediaTitle({ title }: ModuleRecord): string {
    return asMarkup(title);
  }

  /**
   * One item for each entry, with the counts of its translations together: with 3 recordings of
   * which 1 is saved, both download and deletion are offered.
   */
  async getMediaEntries(moduleId: number): Promise<MediaListItem[]> {
    if (!this.catalogue) return [];
    const { recordings, saved } = await this.recordingsOf(moduleId);
    // A map keeps its keys in the order they were added, so the items follow the order of
    // `getRecordings`.
    const entries = new Map<AddressValue, Recording[]>();
    for (const recording of recordings) {
      entries.set(recording.entry, [...(entries.get(recording.entry) ?? []), recording]);
    }
    return [...entries].map(([id, own]) => {
      // One title has to stand for all translations. The greatest in string order is taken,
      // whatever order they come in: of "Faith" and "Glaube" it is "Glaube".
      const title = own.map((recording) => recording.title).reduce((a, b) => (a > b ? a : b));
      return {
        id,
        ...this.item(`${id} - ${title}`, own.length, own.filter((recording) => saved.has(recording)).length),
      };
    });
  }

  /**
   * An item is a single recording here, so either download or deletion is offered, not both.
   * `saved` holds the same objects as `recordings`, which is why `has` finds them by identity.
   */
  async getMediaTranslations(moduleId: number, entry: AddressValue): Promise<MediaListItem[]> {
    if (!this.catalogue) return [];
    const { recordings, saved } = await this.recordingsOf(moduleId, entry);
    return recordings.map((recording) => ({
      id: recording.translation,
      ...this.item(recording.translationTitle, 1, saved.has(recording) ? 1 : 0),
    }));
  }

  /**
   * An empty place stands for the whole module, here and in the private methods below.
   */
  downloadMediaModule(moduleId: number, progress?: Progress): Promise<void> {
    return this.downloadMissing(moduleId, [], progress);
  }

  downloadMediaEntry(moduleId: number, entry: AddressValue, progress?: Progress): Promise<void> {
    return this.downloadMissing(moduleId, [entry], progress);
  }

  /**
   * The steps go from the file to the row, then to the player and the listeners. When the second
   * try fails too, its error ends the method before a row is written.
   */
  async downloadMediaTranslation(moduleId: number, params: ContentParams, progress?: Progress): Promise<void> {
    if (!this.catalogue) return;
    const place = this.unit(params);
    const download = () =>
      this.needs.files.download(
        this.getAudioOnlinePath(moduleId, params),
        recordingFile(this.category, moduleId, ...place),
        (received, total) => progress?.(wholePercent(received, total ?? 0)),
      );
    // Mobile connections break off easily.
    await download().catch(download);
    const db = await this.catalogue.getDatabase();
    const values = [moduleId, ...place];
    // One statement both checks and writes: if the module was deleted during the download, the
    // SELECT gives no row and nothing is written. REPLACE is needed because a recording whose file
    // was removed still has its row when it is fetched again.
    await db.query('REPLACE INTO media SELECT ?, ?, ? WHERE ? IN (SELECT id FROM modules)', [...values, moduleId]);
    // No row after the write means that the module is gone. Then everything at the module's own
    // path goes, not only this file.
    if (!(await this.saved(moduleId, ...place)).length) {
      await this.needs.files.remove(recordingFile(this.category, moduleId));
      throw new Error('The module was deleted while its recording came');
    }
    // The player has this very recording loaded, so it goes over to the saved file. The source is
    // set between the two calls, as in `deleteSaved`.
    if (this.isLoaded(moduleId, place)) {
      this.player.audioBeforeSourceChange();
      this.player.audioSource = this.getAudioLocalPath(moduleId, params);
      this.player.audioAfterSourceChange();
    }
    // Comes last, so that a listener who asks for the lists again finds the row and the file in
    // place.
    this.contentMediaUpdated.next({ moduleId: [moduleId], contentParams: params, type: 'download' });
  }

  /**
   * A failure does not stop the rest; the first one is thrown when all have been tried. If the
   * second of three modules fails, the third is still deleted.
   */
  async deleteMediaModules(modules: Pick<MediaListItem, 'id'>[]): Promise<void> {
    const failures: unknown[] = [];
    for (const { id } of modules) {
      await this.deleteMediaModule(id as number).catch((e: unknown) => failures.push(e));
    }
    if (failures.length) throw failures[0];
  }

  deleteMediaModule(moduleId: number): Promise<void> {
    return this.deleteSaved(moduleId);
  }

  deleteMediaEntry(moduleId: number, entry: AddressValue): Promise<void> {
    return this.deleteSaved(moduleId, entry);
  }

  deleteMediaTranslation(moduleId: number, entry: AddressValue, translation: AddressValue): Promise<void> {
    return this.deleteSaved(moduleId, entry, translation);
  }

  /** The recordings of a module or of an entry, and those among them that are saved. */
  private async recordingsOf(moduleId: number, ...place: AddressValue[]) {
    const all = await (await this.getModule(moduleId)).getRecordings();
    const recordings = place.length ? all.filter(({ entry }) => entry === place[0]) : all;
    // Both sides are compared without leading zeros, since the list may give 412 for the date code
    // "0412": with translation 1 both become "412,1".
    const listed = new Set((await this.saved(moduleId, ...place)).map((address) => String(address.map(asListed))));
    const saved = recordings.filter(({ entry, translation }) => listed.has(String([entry, translation].map(asListed))));
    // The answers come in the order of `saved`, whichever file is looked up first, so the index
    // below joins each to its recording.
    const there = await Promise.all(
      saved.map(({ entry, translation }) =>
        this.needs.files.exists(recordingFile(this.category, moduleId, entry, translation)),
      ),
    );
    // One whose file someone removed can be had again.
    return { recordings, saved: new Set(saved.filter((_recording, index) => there[index])) };
  }

  /** The addresses of the recordings of a module or of an entry that are listed as saved. */
  protected async saved(moduleId: number, ...place: AddressValue[]): Promise<RecordingAddress[]> {
    // An entry alone asks for all its translations. Without a catalogue nothing is saved.
    return this.catalogue ? this.listed(await this.catalogue.getDatabase(), moduleId, place) : [];
  }

  /** Takes an entry's recordings off the list, as part of a transaction; their files are still to be deleted. */
  protected async unlist(db: SqliteUpgrade, moduleId: number, place: AddressValue[]): Promise<RecordingAddress[]> {
    // The rows are read before they are deleted, since afterwards nothing would tell the caller
    // which files to remove.
    const recordings = await this.listed(db, moduleId, place);
    if (recordings.length) await db.query(`DELETE FROM media WHERE ${this.condition(place)}`, [moduleId, ...place]);
    return recordings;
  }

  /**
   * Needs no more than `all`, so it serves a transaction as well as the open database.
   */
  private async listed(db: Pick<SqliteDatabase, 'all'>, moduleId: number, place: AddressValue[]) {
    const sql = `SELECT ${this.place.join(', ')} FROM media WHERE ${this.condition(place)}`;
    const rows = await db.all(sql, [moduleId, ...place]);
    // If an entry was asked for, it is returned in the caller's form, because the row may hold it
    // as a number: "0412" stays "0412" and does not become 412.
    return rows.map((row): RecordingAddress => [place[0] ?? row[this.place[0]], row[this.place[1]]]);
  }

  /**
   * An empty place fits whatever the player has loaded of the module, and an entry alone fits each
   * of its translations. The comparison is strict, so the parts must have the same types as those
   * of `contentParamsKey`: 1 does not equal "1".
   */
  protected isLoaded(moduleId: number, place: AddressValue[]): boolean {
    const { activeCategory, activeModuleId, activeContentParams } = this.player;
    if (activeCategory !== this.category || activeModuleId !== moduleId || !activeContentParams) return false;
    const active = contentParamsKey(this.category, activeContentParams)!;
    return place.every((value, index) => value === active[index]);
  }

  /**
   * The player is dealt with while the module is still there. Listeners are told when the removal
   * has succeeded, and not at all when it throws.
   */
  protected override async removeModule(id: number): Promise<void> {
    if (this.isLoaded(id, [])) this.player.loadAudio();
    await super.removeModule(id);
    this.contentMediaUpdated.next({ moduleId: [id], type: 'delete' });
  }

  /**
   * One recording after the other. A failure is kept and the next one is tried, unless `endsAll`
   * fits it; the first failure is thrown at the end.
   */
  private async downloadMissing(moduleId: number, place: AddressValue[], progress?: Progress): Promise<void> {
    if (!this.catalogue) return;
    const { recordings, saved } = await this.recordingsOf(moduleId, ...place);
    const missing = recordings.filter((recording) => !saved.has(recording));
    const failures: unknown[] = [];
    for (const [index, { entry, translation }] of missing.entries()) {
      const params = makeContentParams(this.category, entry, translation)!;
      // Each recording has an equal share of the whole: with 4 missing and the second, of index 1,
      // half done, this is 1.5 of 4.
      const share: Progress = (percent) => progress?.(wholePercent(index + Number(percent) / 100, missing.length));
      await this.downloadMediaTranslation(moduleId, params, share).catch((e: unknown) => failures.push(e));
      // With no failure yet the tested string is "undefined", which does not match. A failure left
      // from an earlier round cannot match either, or the loop would have ended there.
      if (endsAll.test(String(failures.at(-1)))) break;
    }
    if (failures.length) throw failures[0];
  }

  /**
   * The file goes before the row. If it cannot be removed, the row stays and the recording can
   * still be deleted later; a stop between the two leaves a row without a file, which
   * `recordingsOf` does not count as saved.
   */
  private async deleteSaved(moduleId: number, ...place: AddressValue[]): Promise<void> {
    if (!this.catalogue) return;
    const file = recordingFile(this.category, moduleId, ...place);
    // Asked anew at each step, because the player may load something else while this method waits.
    const isLoaded = () => this.isLoaded(moduleId, place);
    if (isLoaded()) this.player.audioBeforeSourceChange();
    try {
      await this.needs.files.remove(file);
      const db = await this.catalogue.getDatabase();
      await db.query(`DELETE FROM media WHERE ${this.condition(place)}`, [moduleId, ...place]);
      // What is loaded goes on from the online side. `isLoaded` is true only with active params,
      // so the assertion holds.
      if (isLoaded()) this.player.audioSource = this.getAudioOnlinePath(moduleId, this.player.activeContentParams!);
    } finally {
      // Also runs after a failure, so that a player that was told of a change is told of its end.
      if (isLoaded()) this.player.audioAfterSourceChange();
    }
    const fields = addressFields[this.category];
    // Gives the parts of the place their field names. An entry alone gives one field; for a whole
    // module the message has no `contentParams` at all.
    const contentParams = Object.fromEntries(place.map((value, index) => [fields[index], value]));
    this.contentMediaUpdated.next({ moduleId: [moduleId], ...(place.length ? { contentParams } : {}), type: 'delete' });
  }

  /**
   * An entry gives the module and the first column, joined by AND. The values must be bound in the
   * same order, the module first.
   */
  private condition(place: AddressValue[]): string {
    return ['module', ...this.place.slice(0, place.length)].map((column) => `${column} = ?`).join(' AND ');
  }

  /**
   * Offers a download while at least one recording is missing, and deletion once at least one is
   * saved; without recordings neither.
   */
  private item(title: string, recordings: number, saved: number): Omit<MediaListItem, 'id'> {
    return { title, download: recordings > saved, delete: saved > 0 };
  }
}
