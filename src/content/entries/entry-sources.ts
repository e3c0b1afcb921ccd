/*
 * Gives songbooks and poem books from either source the same metadata: a map from a place, made of
 * number and language, to the entry's titles and writers. The readMeta methods of both classes
 * lead to one shared function, which gets each module from its source and lists its entries. The
 * installed form builds the same map again to name the places of the history.
 */
import { contentParamsKey, type ContentParams } from '../../services/content-address';
import type { LoggerService } from '../../services/logger';
import type { ModulesAndEntriesMeta } from '../category-service';
import type { ModuleRecord } from '../module-record';
import {
  InstalledSource,
  OnlineSource,
  type HistoryEntry,
  type ModuleShelf,
  type ModuleSource,
} from '../module-source';
import { EntryFile } from './entry-file';
import type { EntryModuleDatabase } from './entry-module';
import type { EntryKind } from './entry-texts';

export type AnyEntryModule = EntryModuleDatabase<object, any>;

export interface EntriesMeta extends ModulesAndEntriesMeta {
  /** Each song or poem in each of its languages: titles, writers and the like, by `entryPlace`. */
  entries: Map<string, object>;
}

/**
 * Keeps only the first two parts of the key, so an address with a verse, such as en-2 in song 2,
 * finds the same entry as one without.
 */
export const entryPlace = (category: EntryKind['category'], params: object): string =>
  contentParamsKey(category, params as ContentParams)!
    .slice(0, 2)
    .join(' ');

/** The songbooks or poem books of this device. */
export abstract class InstalledEntries<Module extends AnyEntryModule> extends InstalledSource<Module, EntriesMeta> {
  constructor(
    readonly kind: EntryKind,
    shelf: ModuleShelf,
    logger: LoggerService,
  ) {
    super(shelf, logger);
  }

  readMeta(modules: ModuleRecord[]): Promise<Map<number, EntriesMeta>> {
    // This calls the function of the same name outside the class, not the method itself again.
    return readMeta(this, this.kind.category, modules);
  }

  protected async openTexts(id: number): Promise<EntryFile> {
    return new EntryFile(this.kind, id, await this.shelf.openFiles(id), this.logger);
  }

  protected async addReferences(module: Module, history: HistoryEntry[]): Promise<void> {
    const entries = await readEntries(module, this.kind.category);
    for (const item of history) {
      const entry = entries.get(entryPlace(this.kind.category, item));
      if (!entry) continue;
      const { number, title } = module.names.toWire(entry);
      // Null becomes undefined, but a verse 0 would stay. Number 2, title Hope and verse en-2 make
      // "2 Hope #en-2"; without a verse it is "2 Hope".
      const verseNumber = item.verseNumber ?? undefined;
      item.reference = `${number} ${title}${verseNumber === undefined ? '' : ` #${verseNumber}`}`;
      item.contentParams = { ...entry, verseNumber };
    }
  }
}

/** Those that the online reader API reads. */
export abstract class OnlineEntries<Module extends AnyEntryModule> extends OnlineSource<Module, EntriesMeta> {
  readMeta(modules: ModuleRecord[]): Promise<Map<number, EntriesMeta>> {
    return readMeta(this, this.api.category as EntryKind['category'], modules);
  }
}

async function readMeta(
  source: ModuleSource<AnyEntryModule>,
  category: EntryKind['category'],
  modules: ModuleRecord[],
): Promise<Map<number, EntriesMeta>> {
  const meta = new Map<number, EntriesMeta>();
  // Modules are read one after the other, and one that can not be read fails the whole call.
  for (const { id, title } of modules) {
    meta.set(id, { title, entries: await readEntries(await source.getModule(id), category) });
  }
  return meta;
}

async function readEntries(module: AnyEntryModule, category: EntryKind['category']): Promise<EntriesMeta['entries']> {
  // getAll gives one entry per language, so a song in English and German fills two places.
  return new Map((await module.getAll()).map((entry) => [entryPlace(category, entry), entry]));
}
