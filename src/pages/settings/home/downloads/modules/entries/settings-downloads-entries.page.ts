/*
 * Lists what getMediaEntries returns for the module named in the screen's parameters and hands it
 * to MediaList. Loading, notices of changes and reports of failure come from SavedMedia; this page
 * supplies shown() and list(), and wraps its calls to the service as work for download() and
 * delete(). Opening a row leads on to the recordings of that entry.
 */
import { Component } from '@angular/core';
import type { MediaListItem } from '../../../../../../content/module-record';
import { MediaFrame } from '../media-frame';
import { MediaList } from '../media-list';
import { SavedMedia } from '../saved-media';

/** The sermons, songs or poems of a module that have recordings. */
@Component({
  selector: 'page-settings-downloads-entries',
  imports: [MediaFrame, MediaList],
  template: `
    <media-frame [title]="activeModuleTitle">
      <media-list
        [items]="items()"
        [failed]="failed()"
        [online]="online()"
        [opens]="true"
        (opened)="goToEntry($event)"
        (retry)="load()"
        (download)="downloadEntry($event)"
        (delete)="deleteEntry($event)"
      />
    </media-frame>
  `,
})
export class SettingsDownloadsEntriesPage extends SavedMedia {
  private readonly activeModuleId = this.screen.params['moduleId'] as number;
  protected readonly activeModuleTitle = this.screen.params['moduleTitle'] as string;

  /**
   * Set after the constructor of SavedMedia has run, so code there may use it just inside
   * callbacks that run later.
   */
  protected shown = () => ({ moduleId: this.activeModuleId });
  protected list = () => this.contentCategoryService.getMediaEntries(this.activeModuleId);

  protected goToEntry({ id, title }: MediaListItem): void {
    const { category, activeModuleId: moduleId } = this;
    // SavedMedia reads the category from the parameters of its own screen, so it has to be passed
    // on.
    void this.screen.push('settings-downloads-translations', { category, moduleId, entryId: id, entryTitle: title });
  }

  protected downloadEntry({ id }: MediaListItem): void {
    void this.download((progress) => this.contentCategoryService.downloadMediaEntry(this.activeModuleId, id, progress));
  }

  protected deleteEntry({ id }: MediaListItem): void {
    void this.delete(() => this.contentCategoryService.deleteMediaEntry(this.activeModuleId, id));
  }
}
