/*
 * Lists the translations of one sermon within the active module and opens the one that is picked.
 * The date and the first title come from the screen's parameters, so the header can be shown
 * before anything is loaded. `read` fetches the translations together with the reader's marks, and
 * the template shows both as soon as the inherited `content` holds them, or else the loading state
 * with its retry.
 */
import { Component, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { BackButton } from '../../../components/back-button';
import { ContentScreen } from '../../../components/category/content-screen';
import { EntryListing, type ListedEntry } from '../../../components/category/home/entry-listing';
import { LoadingState } from '../../../components/loading-state';
import { SafeHtmlPipe } from '../../../components/safe-html.pipe';
import type { SermonTranslationEntry } from '../../../content/sermons/sermon-module';
import { SermonService } from '../../../content/sermons/sermon-service';
import { StatisticsService } from '../../../usercontent/read-marks';
import { openSermon } from '../open-sermon';

type TranslationRow = Omit<SermonTranslationEntry, 'new'> & ListedEntry;

/** The translations of one sermon in one language. */
@Component({
  selector: 'sermon-translations',
  host: { class: 'ion-page' },
  imports: [BackButton, EntryListing, IonContent, IonHeader, IonTitle, IonToolbar, LoadingState, SafeHtmlPipe],
  template: `
    <ion-header>
      <ion-toolbar>
        <back-button />
        <ion-title><span [innerHTML]="activeSermonDatetime + ' - ' + activeSermonTitle() | safeHtml"></span></ion-title>
      </ion-toolbar>
    </ion-header>
    <ion-content class="paper">
      @if (content(); as shown) {
        <entry-listing
          [entries]="shown.translations"
          [read]="shown.read"
          [newMarked]="showNewEntries"
          (picked)="goToSermon($event)"
        />
      } @else {
        <loading-state [failed]="failed()" (retry)="load()" />
      }
    </ion-content>
  `,
})
export class SermonTranslations extends ContentScreen<{ translations: TranslationRow[]; read: ReadonlySet<number> }> {
  private readonly sermons = inject(SermonService);
  private readonly readMarks = inject(StatisticsService);
  protected readonly showNewEntries = this.sermons.showNewEntries;
  protected readonly activeSermonDatetime: string = this.screen.params['sermonDatetime'];
  /**
   * A signal, because an update of the module can bring another title while the screen is open.
   */
  protected readonly activeSermonTitle = signal<string>(this.screen.params['sermonTitle']);

  constructor() {
    super(inject(SermonService));
  }

  /**
   * Gives the inherited screen its content. `updated` tells whether the title from the parameters
   * may be out of date.
   */
  protected async read(updated: boolean) {
    const date = this.activeSermonDatetime;
    const module = await this.sermons.getModule(this.activeModuleId);
    // Awaited before the rest, since the translations are asked for with these updates in hand.
    const changed = await this.sermons.getSermonTranslationsUpdates(this.activeModuleId, date);
    // The marks are kept apart for the two kinds of sermons, so the category decides which of them
    // to ask for.
    const [translations, read] = await Promise.all([
      module.getSermonTranslations(date, changed),
      this.sermons.category === 'message'
        ? this.readMarks.getMessageReadTranslations(this.activeModuleId, date)
        : this.readMarks.getKorReadTranslations(this.activeModuleId, date),
    ]);
    // After an update the first translation supplies the title; if the list is empty, the old one
    // stays.
    if (updated && translations.length) this.activeSermonTitle.set(translations[0].sermonTitle);
    return { translations: translations.map(translationRow), read };
  }

  /**
   * Goes on to the text or to the paragraphs, as `openSermon` decides by the user's setting.
   */
  protected goToSermon(translation: TranslationRow): void {
    void openSermon(this.screen, this.sermons, this.activeModuleId, translation);
  }
}

/**
 * Here the translation's own title is the main line and the sermon title stands below it. As a
 * constant it exists only once the module has been evaluated, which is early enough because `read`
 * runs later. An empty or missing audio address gives `audio: false`.
 */
const translationRow = (translation: SermonTranslationEntry): TranslationRow => ({
  ...translation,
  key: translation.sermonTranslationId,
  titleVisible: translation.sermonTranslationTitle,
  metaInfoVisible: translation.sermonTitle,
  audio: !!translation.sermonAudioUrl,
});
