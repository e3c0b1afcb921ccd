/*
 * Shows the recordings that getMediaTranslations returns for one entry of one module, both taken
 * from the screen's parameters. The rows lead no further, so what remains is saving and deleting,
 * which go through download() and delete() of SavedMedia with the id of the row.
 */
import { Component } from '@angular/core';
import type { MediaListItem } from '../../../../../../../content/module-record';
import { type AddressValue, makeContentParams } from '../../../../../../../services/content-address';
import { MediaFrame } from '../../media-frame';
import { MediaList } from '../../media-list';
import { SavedMedia } from '../../saved-media';

/** The recordings of one sermon, song or poem: one for each translation or language. */
@Component({
  selector: 'page-settings-downloads-translations',
  imports: [MediaFrame, MediaList],
  template: `
    <media-frame [title]="activeEntryTitle">
      <media-list
        [items]="items()"
        [failed]="failed()"
        [online]="online()"
        (retry)="load()"
        (download)="downloadTranslation($event.id)"
        (delete)="deleteTranslation($event.id)"
      />
    </media-frame>
  `,
})
export class SettingsDownloadsTranslationsPage extends SavedMedia {
  private readonly activeModuleId = this.screen.params['moduleId'] as number;
  private readonly activeEntryId = this.screen.params['entryId'] as AddressValue;
  protected readonly activeEntryTitle = this.screen.params['entryTitle'] as string;

  /**
   * With an entryId here, afterNotice passes over notices that name another entry. A deletion that
   * names this entry, or this module without an entry, closes the page.
   */
  protected shown = () => ({ moduleId: this.activeModuleId, entryId: this.activeEntryId });
  protected list = () => this.contentCategoryService.getMediaTranslations(this.activeModuleId, this.activeEntryId);

  protected downloadTranslation(id: MediaListItem['id']): void {
    // The id of a row is the last part of the address. Downloading takes the finished address,
    // while deleting below takes entry and id separately.
    const recording = makeContentParams(this.category, this.activeEntryId, id)!;
    void this.download((progress) =>
      this.contentCategoryService.downloadMediaTranslation(this.activeModuleId, recording, progress),
    );
  }

  protected deleteTranslation(id: MediaListItem['id']): void {
    void this.delete(() =>
      this.contentCategoryService.deleteMediaTranslation(this.activeModuleId, this.activeEntryId, id),
    );
  }
}
