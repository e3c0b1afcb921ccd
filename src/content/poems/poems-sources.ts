/*
 * Opens a poem book from installed files or through the online API, wrapping either kind of texts
 * in the same `PoemsModuleDatabase`.
 */
import { EntryOnline } from '../entries/entry-online';
import { InstalledEntries, OnlineEntries } from '../entries/entry-sources';
import type { LoggerService } from '../../services/logger';
import type { ModuleShelf } from '../module-source';
import { poemKind, PoemsModuleDatabase } from './poems-module';

export class InstalledPoems extends InstalledEntries<PoemsModuleDatabase> {
  constructor(shelf: ModuleShelf, logger: LoggerService) {
    super(poemKind, shelf, logger);
  }

  protected async open(id: number): Promise<PoemsModuleDatabase> {
    // The texts are awaited first: when opening them fails, no module is made and `getModule`
    // forgets the attempt.
    return new PoemsModuleDatabase(id, await this.openTexts(id));
  }
}

export class OnlinePoems extends OnlineEntries<PoemsModuleDatabase> {
  protected async open(id: number): Promise<PoemsModuleDatabase> {
    return new PoemsModuleDatabase(id, new EntryOnline(id, this.api));
  }
}
