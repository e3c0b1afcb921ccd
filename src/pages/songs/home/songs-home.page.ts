import { Component, inject } from '@angular/core';
import { EntriesHome } from '../../../components/category/entries/entries-home';
import { EntriesHomePage } from '../../../components/category/entries/entries-home.page';
import type { ModuleExtra } from '../../../components/category/home/category-home-page';
import type { ModuleRecord } from '../../../content/module-record';
import { SongsService } from '../../../content/songs/songs-service';

/** The songs of a songbook. */
@Component({
  selector: 'page-songs',
  imports: [EntriesHome],
  template: `<entries-home [page]="this" />`,
})
export class SongsPage extends EntriesHomePage {
  private readonly songsService = inject(SongsService);

  constructor() {
    super(inject(SongsService), {
      moduleLabel: 'SONGS_HOME_SONGBOOK',
      filterHint: 'SONGS_HOME_SONGS_PLACEHOLDER',
      entries: 'SONGS_HOME_SONGS',
    });
  }

  override extraOf(module: ModuleRecord): ModuleExtra | undefined {
    if (module.musicsheets) {
      return {
        label: 'SETTINGS_CONTENT_MODULES_DELETE_MUSICSHEETS',
        act: () => this.deleteMusicsheets(module.id),
      };
    }
    if (!this.management.online()) return undefined;
    return {
      label: 'SETTINGS_CONTENT_MODULES_DOWNLOAD_MUSICSHEETS',
      act: () => this.downloadMusicsheets(module.id),
    };
  }

  private downloadMusicsheets(moduleId: number): Promise<void> {
    return this.management.downloadExtra('DOWNLOADING_MUSICSHEETS', (progress) =>
      this.songsService.downloadMusicsheets(moduleId, progress),
    );
  }

  private async deleteMusicsheets(moduleId: number): Promise<void> {
    const sure = await this.dialogs.confirmDelete(
      this.texts.get('SETTINGS_CONTENT_MODULES_CONFIRM_DELETE_MUSICSHEETS'),
    );
    if (!sure) return;
    try {
      await this.songsService.deleteMusicsheets(moduleId);
    } catch (e) {
      this.logger.error(e);
      await this.dialogs.failure(e);
    }
    await this.getLocalModules();
  }
}
