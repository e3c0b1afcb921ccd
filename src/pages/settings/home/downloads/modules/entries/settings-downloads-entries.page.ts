import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { BackButton } from '../../../../../../components/back-button';
import { SafeHtmlPipe } from '../../../../../../components/safe-html.pipe';
import type { MediaListItem } from '../../../../../../content/module-record';
import { MediaList } from '../media-list';
import { SavedMedia } from '../saved-media';

/** The sermons, songs or poems of a module that have recordings. */
@Component({
  selector: 'page-settings-downloads-entries',
  imports: [BackButton, IonContent, IonHeader, IonTitle, IonToolbar, MediaList, SafeHtmlPipe],
  host: { class: 'ion-page' },
  template: `
    <ion-header>
      <ion-toolbar>
        <back-button />
        <ion-title><span [innerHTML]="activeModuleTitle | safeHtml"></span></ion-title>
      </ion-toolbar>
    </ion-header>
    <ion-content class="ground">
      <div class="column">
        <section class="card">
          <media-list
            [items]="items()"
            [online]="online()"
            [opens]="true"
            (opened)="goToEntry($event)"
            (download)="downloadEntry($event)"
            (delete)="deleteEntry($event)"
          />
        </section>
      </div>
    </ion-content>
  `,
})
export class SettingsDownloadsEntriesPage extends SavedMedia {
  private readonly activeModuleId = this.screen.params['moduleId'] as number;
  protected readonly activeModuleTitle = this.screen.params['moduleTitle'] as string;

  protected shown = () => ({ moduleId: this.activeModuleId });
  protected list = () => this.contentCategoryService.getMediaEntries(this.activeModuleId);

  protected goToEntry({ id, title }: MediaListItem): void {
    const { category, activeModuleId: moduleId } = this;
    void this.screen.push('settings-downloads-translations', { category, moduleId, entryId: id, entryTitle: title });
  }

  protected downloadEntry({ id }: MediaListItem): void {
    void this.download((progress) => this.contentCategoryService.downloadMediaEntry(this.activeModuleId, id, progress));
  }

  protected deleteEntry({ id }: MediaListItem): void {
    void this.delete(() => this.contentCategoryService.deleteMediaEntry(this.activeModuleId, id));
  }
}
