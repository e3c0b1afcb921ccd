/*
 * Shows the modules of one category that can be saved or deleted, with a button that deletes all
 * saved ones together. What SavedMedia loads into items is narrowed by localModules and again by
 * deleteModules, so both follow a reload. Opening a row leads to the entries of the module.
 */
import { Component, computed } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { ControlNamePipe, TextPipe } from '../../../../../components/text.pipe';
import type { MediaListItem } from '../../../../../content/module-record';
import { MediaFrame } from './media-frame';
import { MediaList } from './media-list';
import { SavedMedia } from './saved-media';

/** The modules of a category that have recordings. */
@Component({
  selector: 'page-settings-downloads-modules',
  imports: [ControlNamePipe, IonIcon, MediaFrame, MediaList, TextPipe],
  template: `
    <media-frame [title]="'SETTINGS_CONTENT_MODULES_' + category.toUpperCase() | text">
      <header>
        <h2>{{ 'SETTINGS_CONTENT_MODULES_CURRENT' | text }}</h2>
        <button
          type="button"
          class="action"
          [style.visibility]="deleteModules().length ? 'visible' : 'hidden'"
          [attr.aria-label]="'deleteAll' | controlName"
          (click)="deleteLocalModules()"
        >
          <ion-icon name="general-trashbin" aria-hidden="true" />
        </button>
      </header>
      <media-list
        [items]="localModules()"
        [failed]="failed()"
        [online]="online()"
        [opens]="true"
        [markup]="true"
        (opened)="goToModule($event)"
        (retry)="load()"
        (download)="downloadModule($event.id)"
        (delete)="deleteModule($event.id)"
      />
    </media-frame>
  `,
  styles: `
    .action {
      width: 44px;
      padding: 0;
      font-size: 21px;
      color: var(--faint);
    }
  `,
})
export class SettingsDownloadsModulesPage extends SavedMedia {
  /**
   * Modules with nothing to download and nothing to delete are left out. Before the first load
   * this stays undefined, so that MediaList shows its loading state.
   */
  protected readonly localModules = computed(() => this.items()?.filter((item) => item.download || item.delete));
  /**
   * The empty array before the list arrives hides the button for deleting all, which keeps its
   * space in the header.
   */
  protected readonly deleteModules = computed(() => this.localModules()?.filter((item) => item.delete) ?? []);

  /**
   * Without a moduleId afterNotice answers every notice with a reload, so a deletion doesn't close
   * this page.
   */
  protected shown = () => ({});
  protected list = () => this.contentCategoryService.getMediaModules();

  protected goToModule({ id, title }: MediaListItem): void {
    const { category } = this;
    // The title travels along as it is, markup included, for the heading of the next page.
    void this.screen.push('settings-downloads-entries', { category, moduleId: id, moduleTitle: title });
  }

  protected downloadModule(id: MediaListItem['id']): void {
    void this.download((progress) => this.contentCategoryService.downloadMediaModule(id as number, progress));
  }

  protected deleteModule(id: MediaListItem['id']): void {
    void this.delete(() => this.contentCategoryService.deleteMediaModule(id as number));
  }

  protected deleteLocalModules(): void {
    // Passes the items themselves, not their ids, and just those that have something to delete.
    void this.delete(() => this.contentCategoryService.deleteMediaModules(this.deleteModules()));
  }
}
