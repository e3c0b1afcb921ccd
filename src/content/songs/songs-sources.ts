import type { LoggerService } from '../../services/logger';
import { EntryOnline } from '../entries/entry-online';
import { InstalledEntries, OnlineEntries } from '../entries/entry-sources';
import type { ModuleShelf } from '../module-source';
import { InstalledMusicsheets, OnlineMusicsheets } from './musicsheets';
import { songKind, SongsModuleDatabase } from './songs-module';

export class InstalledSongs extends InstalledEntries<SongsModuleDatabase> {
  constructor(shelf: ModuleShelf, logger: LoggerService) {
    super(songKind, shelf, logger);
  }

  protected async open(id: number): Promise<SongsModuleDatabase> {
    const texts = await this.openTexts(id);
    const songs = new SongsModuleDatabase(id, texts, new InstalledMusicsheets(() => this.shelf.openExtraFile!(id)));
    // A damaged file of sheets doesn't keep the songs back.
    await songs.openMusicsheets().catch((e: unknown) => this.logger.error(e));
    return songs;
  }
}

export class OnlineSongs extends OnlineEntries<SongsModuleDatabase> {
  protected async open(id: number): Promise<SongsModuleDatabase> {
    const available = (await this.getModules()).some((module) => module.id === id && module.musicsheets === true);
    return new SongsModuleDatabase(id, new EntryOnline(id, this.api), new OnlineMusicsheets(available, id, this.api));
  }
}
