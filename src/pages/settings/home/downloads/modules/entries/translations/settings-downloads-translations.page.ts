import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { BackButton } from '../../../../../../../components/back-button';
import { SafeHtmlPipe } from '../../../../../../../components/safe-html.pipe';
import type { MediaListItem } from '../../../../../../../content/module-record';
import { type AddressValue, makeContentParams } from '../../../../../../../services/content-address';
import { MediaList } from '../../media-list';
import { SavedMedia } from '../../saved-media';

/** The recordings of one sermon, song or poem: one for each translation or language. */
@Component({
  selector: 'page-settings-downloads-translations',
  imports: [BackButton, IonContent, IonHeader, IonTitle, IonToolbar, MediaList, SafeHtmlPipe],
  host: { class: 'ion-page' },
  template: `
    <ion-header>
      <ion-toolbar>
        <back-button />
        <ion-title><span [innerHTML]="activeEntryTitle | safeHtml"></span></ion-title>
      </ion-toolbar>
    </ion-header>
    <ion-content class="ground">
      <div class="column">
        <section class="card">
          <media-list
            [items]="items()"
            [online]="online()"
            (download)="downloadTranslation($event.id)"
            (delete)="deleteTranslation($event.id)"
          />
        </section>
      </div>
    </ion-content>
  `,
})
export class SettingsDownloadsTranslationsPage extends SavedMedia {
  private readonly activeModuleId = this.screen.params['moduleId'] as number;
  private readonly activeEntryId = this.screen.params['entryId'] as AddressValue;
  protected readonly activeEntryTitle = this.screen.params['entryTitle'] as string;

  protected shown = () => ({ moduleId: this.activeModuleId, entryId: this.activeEntryId });
  protected list = () => this.contentCategoryService.getMediaTranslations(this.activeModuleId, this.activeEntryId);

  protected downloadTranslation(id: MediaListItem['id']): void {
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
