import { Component, computed } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { BackButton } from '../../../../../components/back-button';
import { ControlNamePipe, TextPipe } from '../../../../../components/text.pipe';
import type { MediaListItem } from '../../../../../content/module-record';
import { MediaList } from './media-list';
import { SavedMedia } from './saved-media';

/** The modules of a category that have recordings. */
@Component({
  selector: 'page-settings-downloads-modules',
  imports: [BackButton, ControlNamePipe, IonContent, IonHeader, IonIcon, IonTitle, IonToolbar, MediaList, TextPipe],
  host: { class: 'ion-page' },
  template: `
    <ion-header>
      <ion-toolbar>
        <back-button />
        <ion-title>{{ 'SETTINGS_CONTENT_MODULES_' + category.toUpperCase() | text }}</ion-title>
      </ion-toolbar>
    </ion-header>
    <ion-content class="ground">
      <div class="column">
        <section class="card">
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
            [online]="online()"
            [opens]="true"
            [markup]="true"
            (opened)="goToModule($event)"
            (download)="downloadModule($event.id)"
            (delete)="deleteModule($event.id)"
          />
        </section>
      </div>
    </ion-content>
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
  protected readonly localModules = computed(() => this.items()?.filter((item) => item.download || item.delete));
  protected readonly deleteModules = computed(() => this.localModules()?.filter((item) => item.delete) ?? []);

  protected shown = () => ({});
  protected list = () => this.contentCategoryService.getMediaModules();

  protected goToModule({ id, title }: MediaListItem): void {
    const { category } = this;
    void this.screen.push('settings-downloads-entries', { category, moduleId: id, moduleTitle: title });
  }

  protected downloadModule(id: MediaListItem['id']): void {
    void this.download((progress) => this.contentCategoryService.downloadMediaModule(id as number, progress));
  }

  protected deleteModule(id: MediaListItem['id']): void {
    void this.delete(() => this.contentCategoryService.deleteMediaModule(id as number));
  }

  protected deleteLocalModules(): void {
    void this.delete(() => this.contentCategoryService.deleteMediaModules(this.deleteModules()));
  }
}
