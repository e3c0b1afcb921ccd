import { Subject } from 'rxjs';
import { readJson, type StoredValues } from '../platform/values';
import { contentParamsKey, type AddressValue, type CategoryKey, type ContentParams } from '../services/content-address';
import type { PreviewMode } from '../services/home';
import { InTurn } from '../services/in-turn';
import { tellOtherWindows } from '../services/other-windows';
import { RecentSearches, type RecentSearch } from '../services/recent-searches';
import { StoredChoice } from '../services/stored-choice';
import type { UserContentService } from '../services/user-content';
import { Catalogue } from './catalogue';
import type { CatalogueNeeds } from './catalogue-files';
import { catalogueFormats } from './catalogue-formats';
import { LastRead, type LastReadPosition } from './last-read';
import type { ModuleDatabase, SearchResult } from './module-database';
import type { ContentUpdatedEvent, MediaListItem, ModuleRecord } from './module-record';
import type { HistoryEntry, ModuleSource } from './module-source';
import { pathOf, recordingFile } from './paths';
import type { Progress } from './progress';
import { ReaderApi, requestModules } from './reader-api';

/** What every category service works with. */
export interface ContentNeeds extends CatalogueNeeds {
  values: StoredValues;
  userContentService: UserContentService;
}

/** Titles of a module and, in a form of its category's own, of its entries. */
export interface ModulesAndEntriesMeta {
  title: string;
}

/** "relevanceDesc" puts the best match first. */
export type SearchSorting = 'relevanceAsc' | 'relevanceDesc' | 'numberAsc' | 'numberDesc';
export type SearchOrder = (a: SearchResult, b: SearchResult) => number;

/** Of hits of any category; those without a relevance count as the worst. */
const bestFirst: SearchOrder = (a, b) => (a.relevance ?? 0) - (b.relevance ?? 0);
export const relevanceOrders = { relevanceDesc: bestFirst, relevanceAsc: (a, b) => bestFirst(b, a) } satisfies Record<
  string,
  SearchOrder
>;

/**
 * What screens ask of a category without knowing which it is.
 *
 * A new category has a folder beside this file with
 * - its contract for one module (`ModuleDatabase` and what its own screens ask), with a class that reads the installed
 *   files (`InstalledModule`) and one that asks the reader API;
 * - its two sources (`InstalledSource`, `OnlineSource`), which open such modules and answer what spans several;
 * - its service: this class with the source that fits the machine, or `EntryCategoryService` when its modules are
 *   updated entry by entry and have recordings;
 * - the answers of the reader API, made with the installed source, so that both forms agree.
 * Its catalogue stands in `catalogue-formats.ts`, its places in `services/storage/categories.ts`.
 */
export abstract class CategoryService<
  Module extends ModuleDatabase = ModuleDatabase,
  Meta extends ModulesAndEntriesMeta = ModulesAndEntriesMeta,
> {
  /** A module to change to, because the interface's language was chosen. */
  readonly changeLocalModule = new Subject<number>();
  readonly changeLocalModule$ = this.changeLocalModule.asObservable();
  readonly togglePreviewMode = new Subject<PreviewMode>();
  readonly togglePreviewMode$ = this.togglePreviewMode.asObservable();
  readonly contentUpdated = new Subject<ContentUpdatedEvent>();
  readonly contentUpdated$ = this.contentUpdated.asObservable();
  /** Recordings saved and deleted. */
  readonly contentMediaUpdated = new Subject<ContentUpdatedEvent>();
  readonly contentMediaUpdated$ = this.contentMediaUpdated.asObservable();

  /** Absent in the web edition, where nothing is installed. */
  protected readonly catalogue?: Catalogue;
  protected readonly api: ReaderApi;
  protected abstract readonly source: ModuleSource<Module, Meta>;
  protected cachedModulesAndEntriesMeta = new Map<number, Meta>();
  private readonly readingMeta = new InTurn();
  private readonly changingModules = new InTurn();
  private readonly recentSearches: RecentSearches;
  private readonly selection: StoredChoice<boolean>;
  private readonly lastRead: LastRead;
  /** Prepares the storage of the last-read positions, and calls the step that fits this machine. */
  readonly lastReadPlatformCheck: LastRead['platformCheck'];

  constructor(
    readonly category: CategoryKey,
    protected readonly needs: ContentNeeds,
  ) {
    if (needs.databases.available) this.catalogue = new Catalogue(category, needs);
    this.api = new ReaderApi(needs.backendService, category);
    this.recentSearches = new RecentSearches(needs.values, `${category}RecentSearches`);
    this.selection = new StoredChoice<boolean>(needs.values, `${category}VerseSelection`, false);
    this.lastRead = new LastRead(category, needs.userContentService);
    this.lastReadPlatformCheck = this.lastRead.platformCheck;
  }

  // Modules

  getOnlineModules(): Promise<ModuleRecord[]> {
    return requestModules(`${this.needs.backendService.cloudReaderMobileURL()}${this.category}/list`);
  }

  /** Compares two modules of the online list. */
  sortOnlineModules = (a: ModuleRecord, b: ModuleRecord): number => {
    for (const field of catalogueFormats[this.category].order) {
      const [one, other] = [String(a[field]), String(b[field])];
      if (one !== other) return one < other ? -1 : 1;
    }
    return 0;
  };

  /** The installed modules; in the web edition all that can be read. */
  getModules(): Promise<ModuleRecord[]> {
    return this.source.getModules();
  }

  /** One shared object per module, for as long as the module's files stay the same. */
  getModule(id: number): Promise<Module> {
    return this.source.getModule(id);
  }

  // Titles

  /** Titles of all modules asked for so far; of the given ones they are read now. */
  async getModulesAndEntriesMeta(ids: Set<number>): Promise<Map<number, Meta>> {
    // One after the other: lists ask for the same module once per row.
    return this.readingMeta.run(async () => {
      const meta = this.cachedModulesAndEntriesMeta;
      const missing = (await this.getModules()).filter(({ id }) => ids.has(id) && !meta.has(id));
      if (missing.length) for (const [id, titles] of await this.source.readMeta(missing)) meta.set(id, titles);
      return meta;
    });
  }

  async getModuleMeta(id: number): Promise<{ title: string } | undefined> {
    const meta =
      this.cachedModulesAndEntriesMeta.get(id) ?? (await this.getModulesAndEntriesMeta(new Set([id]))).get(id);
    return meta && { title: meta.title };
  }

  /** The address completed with titles; nothing when its module or entry isn't there. */
  async getReadContentParamsMeta(moduleId: number, params: ContentParams): Promise<ContentParams | undefined> {
    const cached = this.cachedModulesAndEntriesMeta.get(moduleId);
    const meta = cached ?? (await this.getModulesAndEntriesMeta(new Set([moduleId]))).get(moduleId);
    return meta && this.withTitles(params, meta);
  }

  protected abstract withTitles(params: ContentParams, meta: Meta): ContentParams | undefined;

  /** Sets `reference` and `contentParams` on those entries of the history whose content is there. */
  getHistoryEntriesReferences(entries: HistoryEntry[]): Promise<HistoryEntry[]> {
    return this.source.getHistoryEntriesReferences(entries);
  }

  /** How a place is written under copied, shared and quoted text. */
  abstract getReference(params: ContentParams, verses?: (number | string)[]): string;

  // Installing

  async downloadModule(module: ModuleRecord, progress?: Progress, notify = true): Promise<void> {
    if (!this.catalogue) return;
    await this.install(module, progress);
    if (notify) this.contentUpdated.next({ moduleId: [module.id], type: 'download' });
  }

  /** Brings an installed module to the version in its `new`. The old one stays until the new one can be opened. */
  async updateModule(module: ModuleRecord, progress?: Progress): Promise<void> {
    if (!this.catalogue) return;
    await this.install(module.new!, progress);
    this.contentUpdated.next({ moduleId: [module.id], type: 'update' });
  }

  /** The user's highlights, notes and positions stay. */
  async deleteModule(module: Pick<ModuleRecord, 'id'>, notify = true): Promise<void> {
    if (!this.catalogue) return;
    await this.changeModules(() => this.removeModule(module.id));
    if (notify) this.contentUpdated.next({ moduleId: [module.id], type: 'delete' });
  }

  async deleteLocalModules(): Promise<void> {
    if (!this.catalogue) return;
    await this.changeModules(async () => {
      for (const { id } of await this.catalogue!.list()) await this.removeModule(id);
    });
    this.contentUpdated.next({ type: 'delete' });
  }

  /** Downloads, updates and deletions of a category run one after the other. */
  protected changeModules<T>(change: () => Promise<T>): Promise<T> {
    return this.changingModules.run(change);
  }

  protected async removeModule(id: number): Promise<void> {
    await this.source.changeFiles(id, () => this.catalogue!.remove(id));
    this.forgetMeta(id);
  }

  /** The app's windows share the modules and recordings that are installed. */
  followOtherWindows(): void {
    if (!this.catalogue) return;
    const { category, contentUpdated, contentMediaUpdated } = this;
    tellOtherWindows(`${category} modules`, contentUpdated, ({ moduleId }) => this.changedElsewhere(moduleId));
    tellOtherWindows(`${category} recordings`, contentMediaUpdated);
  }

  private async changedElsewhere(ids?: number[]): Promise<void> {
    await this.source.filesChanged(ids);
    if (ids) for (const id of ids) this.forgetMeta(id);
    else this.cachedModulesAndEntriesMeta = new Map();
  }

  /** A reading that is under way fills the old map, which nobody asks any more. */
  protected forgetMeta(id: number): void {
    const others = [...this.cachedModulesAndEntriesMeta].filter(([module]) => module !== id);
    this.cachedModulesAndEntriesMeta = new Map(others);
  }

  private install(module: ModuleRecord, progress?: Progress): Promise<void> {
    return this.changeModules(async () => {
      await this.catalogue!.fetch(module, progress);
      await this.source.changeFiles(module.id, () => this.catalogue!.install(module));
      this.forgetMeta(module.id);
    });
  }

  // Recordings

  /** Where the player finds a recording that is saved. */
  getAudioLocalPath(moduleId: number, params: ContentParams): string {
    return this.needs.files.address(recordingFile(this.category, moduleId, ...this.unit(params)));
  }
  getAudioOnlinePath(moduleId: number, params: ContentParams): string {
    const path = pathOf(this.category, 'audio', moduleId, ...this.unit(params));
    return this.needs.backendService.cloudReaderMobileURL() + path;
  }
  abstract checkAudioDownloaded(moduleId: number, params: ContentParams): Promise<boolean>;
  /** What can be saved and what is saved: of all modules, of one, and of one entry. */
  abstract getMediaModules(): Promise<MediaListItem[]>;
  abstract getMediaEntries(moduleId: number): Promise<MediaListItem[]>;
  abstract getMediaTranslations(moduleId: number, entry: AddressValue): Promise<MediaListItem[]>;
  abstract downloadMediaModule(moduleId: number, progress?: Progress): Promise<void>;
  abstract downloadMediaEntry(moduleId: number, entry: AddressValue, progress?: Progress): Promise<void>;
  abstract downloadMediaTranslation(moduleId: number, params: ContentParams, progress?: Progress): Promise<void>;
  abstract deleteMediaModules(modules: Pick<MediaListItem, 'id'>[]): Promise<void>;
  abstract deleteMediaModule(moduleId: number): Promise<void>;
  abstract deleteMediaEntry(moduleId: number, entry: AddressValue): Promise<void>;
  abstract deleteMediaTranslation(moduleId: number, entry: AddressValue, translation: AddressValue): Promise<void>;

  /** What of an address names a recording. */
  protected unit(params: ContentParams): AddressValue[] {
    return contentParamsKey(this.category, params)!.slice(0, 2);
  }

  // What the user did and chose here

  getLastRead(moduleId: number, params: Partial<ContentParams>): Promise<LastReadPosition | 0> {
    return this.lastRead.get(moduleId, params);
  }

  /** The distance of the verse from the top of the screen is in pixels. */
  saveLastRead(moduleId: number, params: ContentParams, offset: number): Promise<void> {
    return this.lastRead.save(moduleId, params, offset);
  }

  /** Whether the chooser goes on from a chapter or sermon to its verses. */
  get verseSelection(): boolean {
    return this.selection.value;
  }
  set verseSelection(on: boolean) {
    this.selection.value = on;
  }

  /** Ids of the modules whose texts are compared; none when the user has not chosen. */
  get visibleTranslations(): number[] {
    return readJson<number[]>(this.needs.values, `${this.category}VisibleTranslations`) ?? [];
  }
  set visibleTranslations(ids: number[]) {
    this.needs.values.set(`${this.category}VisibleTranslations`, JSON.stringify(ids));
  }

  getRecentSearches = (): RecentSearch[] => this.recentSearches.get();
  saveRecentSearch = (search: RecentSearch): void => this.recentSearches.save(search);
  clearAllRecentSearch = (): void => this.recentSearches.clear();
  deleteRecentSearch = (position: number): void => this.recentSearches.delete(position);

  /** In place; hits that are equal keep their order. */
  sortSearchResults(results: SearchResult[], sorting: SearchSorting): void {
    results.sort(this.searchOrder(sorting));
  }

  searchOrder(sorting: SearchSorting): SearchOrder {
    const orders: Record<SearchSorting, SearchOrder> = {
      ...relevanceOrders,
      numberAsc: this.comparePlaces,
      numberDesc: (a, b) => this.comparePlaces(b, a),
    };
    return orders[sorting];
  }

  /** By their place in the module. */
  protected abstract comparePlaces: (a: any, b: any) => number;
}
