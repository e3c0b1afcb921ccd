/*
 * Turns the answer about a book's changes into a checked update, writes that to the module's
 * database, and adds titles to addresses from metadata. Subclasses supply the kind, which selects
 * both the table and the field of the answer.
 */
import type { ContentParams } from '../../services/content-address';
import type { SqliteUpgrade } from '../../services/storage/sqlite';
import { EntryCategoryService, type ChangedEntries } from '../entry-category-service';
import type { ModuleRecord } from '../module-record';
import type { Progress } from '../progress';
import { entryPlace, type AnyEntryModule, type EntriesMeta } from './entry-sources';
import type { EntryKind } from './entry-texts';
import { readUpdate, writeEntries, type EntryUpdate } from './entry-update';

/** What the services of songs and of poems have in common. */
export abstract class NumberedEntriesService<
  Module extends AnyEntryModule,
  Update extends EntryUpdate = EntryUpdate,
> extends EntryCategoryService<Module, EntriesMeta, Update> {
  protected abstract readonly kind: EntryKind;

  /** The numbers of the new entries. */
  getNewNumbers = (moduleId: number) => this.getNewEntries(moduleId) as Promise<number[]>;

  protected withTitles(params: ContentParams, { entries }: EntriesMeta): ContentParams | undefined {
    // Undefined when the entry lacks the language. Otherwise the entry's fields win over the
    // address's, and what only the address has, such as a verse, stays.
    const entry = entries.get(entryPlace(this.kind.category, params));
    return entry && { ...params, ...entry };
  }

  protected async fetchUpdate(_module: ModuleRecord, answer: any, progress?: Progress): Promise<Update> {
    // Throws on an impossible number or language code, so such an answer never reaches
    // writeUpdate.
    const update = readUpdate(this.kind, answer);
    progress?.('100');
    return update as Update;
  }

  protected writeUpdate(db: SqliteUpgrade, update: Update): Promise<ChangedEntries> {
    return writeEntries(db, this.kind, update);
  }
}

/**
 * Compares by code unit, whatever the locale: "de" against "en" gives -1.
 */
export const compareCodes = (a: string, b: string): number => (a === b ? 0 : a < b ? -1 : 1);
