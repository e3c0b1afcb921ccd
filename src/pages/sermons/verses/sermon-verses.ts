/*
 * Shows the paragraph numbers of a sermon as a grid and opens the reading page at the one that is
 * picked. `read` loads the sermon's details and its numbers, and the template waits for both
 * through the inherited `content`. The header doesn't wait: it takes the sermon from the
 * parameters first and from the loaded content later.
 */
import { Component, computed, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { BackButton } from '../../../components/back-button';
import { ContentScreen } from '../../../components/category/content-screen';
import { CellGrid, plainCells } from '../../../components/cell-grid';
import { LoadingState } from '../../../components/loading-state';
import { SafeHtmlPipe } from '../../../components/safe-html.pipe';
import type { Sermon } from '../../../content/sermons/sermon-module';
import { SermonService } from '../../../content/sermons/sermon-service';
import { sermonParams } from '../open-sermon';

/** The paragraphs of a sermon. */
@Component({
  selector: 'sermon-verses',
  host: { class: 'ion-page' },
  imports: [BackButton, CellGrid, IonContent, IonHeader, IonTitle, IonToolbar, LoadingState, SafeHtmlPipe],
  template: `
    <ion-header>
      <ion-toolbar>
        <back-button />
        <ion-title><span [innerHTML]="sermons.getReference(sermon()) | safeHtml"></span></ion-title>
      </ion-toolbar>
    </ion-header>
    <ion-content class="paper">
      @if (content(); as shown) {
        <cell-grid class="cells" [cells]="plainCells(shown.verses)" (picked)="goToVerse($event)" />
      } @else {
        <loading-state [failed]="failed()" (retry)="load()" />
      }
    </ion-content>
  `,
})
export class SermonVerses extends ContentScreen<{ sermon: Sermon; verses: string[] }> {
  protected readonly sermons = inject(SermonService);
  protected readonly plainCells = plainCells;
  /**
   * Recomputed when the content arrives, so the reference in the header then follows the module's
   * own details.
   */
  protected readonly sermon = computed(() => this.content()?.sermon ?? (this.screen.params as Sermon));

  constructor() {
    super(inject(SermonService));
  }

  protected async read() {
    // Only the date and the translation are taken from the parameters; the other details are read
    // anew from the module.
    const { sermonDatetime, sermonTranslationId } = this.screen.params as Sermon;
    const module = await this.sermons.getModule(this.activeModuleId);
    // Both are needed for the screen, and neither depends on the other, so they are fetched at
    // once.
    const [sermon, verses] = await Promise.all([
      module.getReadContentParams({ sermonDatetime, sermonTranslationId }),
      module.getVersesNumbers(sermonDatetime, sermonTranslationId),
    ]);
    return { sermon, verses };
  }

  protected goToVerse(verseNumber: string): void {
    const { category } = this.sermons;
    // `sermonParams` keeps only fields whose names start with `sermon`, so the module and the
    // paragraph have to be added here. The paragraph number also keeps the reading page from
    // asking about the last read place.
    const place = { moduleId: this.activeModuleId, ...sermonParams(this.sermon()), verseNumber };
    void this.screen.push(`${category}-read`, place);
  }
}
