import { Component, inject, type OnInit, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonInfiniteScroll } from '@ionic/angular/ion-infinite-scroll';
import { IonInfiniteScrollContent } from '@ionic/angular/ion-infinite-scroll-content';
import { injectCategoryService } from '../../../components/category/category-services';
import { LoadingState } from '../../../components/loading-state';
import { Dialog } from '../../../components/navigation/dialogs';
import { SafeHtmlPipe } from '../../../components/safe-html.pipe';
import { TextPipe } from '../../../components/text.pipe';
import type { HistoryEntry } from '../../../content/module-source';
import { LoggerService } from '../../../services/logger';
import { HistoryService, type RecentHistoryItem } from '../../../usercontent/history';

const pageSize = 50;

/** What was read last in a category, to go back to. It gives the chosen entry. */
@Component({
  selector: 'page-popover-history',
  imports: [IonContent, IonInfiniteScroll, IonInfiniteScrollContent, LoadingState, SafeHtmlPipe, TextPipe],
  template: `
    <ion-content>
      <ul class="entries">
        @for (entry of entries(); track $index) {
          <li>
            <button type="button" class="entry" (click)="close(entry)">
              <b [innerHTML]="entry.moduleTitle | safeHtml"></b>
              <span class="title" [innerHTML]="entry.reference! | safeHtml"></span>
            </button>
          </li>
        }
      </ul>
      @if (!entries().length) {
        @if (noMoreEntries()) {
          <p class="empty">{{ 'HOME_NO_ENTRIES' | text }}</p>
        } @else {
          <loading-state textKey="GENERAL_LOADING" [failed]="failed()" (retry)="loadMoreEntries()" />
        }
      }
      <ion-infinite-scroll [disabled]="noMoreEntries()" (ionInfinite)="loadMoreEntries($event.target)">
        <ion-infinite-scroll-content />
      </ion-infinite-scroll>
    </ion-content>
  `,
  styles: `
    .entry {
      padding-inline: 16px;
    }
    loading-state,
    .empty {
      padding-block: 24px;
    }
    b {
      flex: none;
      font-size: 13px;
      font-weight: 600;
      color: var(--faint);
    }
  `,
})
export class HistoryReadPopoverPage implements OnInit {
  private readonly dialog = inject(Dialog);
  private readonly category = this.dialog.params['category'];
  private readonly categoryService = injectCategoryService(this.category);
  private readonly historyService = inject(HistoryService);
  private readonly logger = inject(LoggerService);

  protected readonly entries = signal<readonly (HistoryEntry & RecentHistoryItem)[]>([]);
  protected readonly noMoreEntries = signal(false);
  protected readonly failed = signal<unknown>(false);
  /** With those whose text isn't there any more. */
  private fetched = 0;

  async ngOnInit(): Promise<void> {
    await this.loadMoreEntries();
  }

  /** Until there is something to see, or the end. */
  protected async loadMoreEntries(scroll?: HTMLIonInfiniteScrollElement): Promise<void> {
    try {
      this.failed.set(false);
      const modules = await this.categoryService.getModules();
      const before = this.entries().length;
      while (!this.noMoreEntries() && this.entries().length === before) {
        const visits = await this.historyService.loadHistoryEntries(this.category, modules, this.fetched);
        const named = (await this.categoryService.getHistoryEntriesReferences(visits)) as typeof visits;
        this.fetched += visits.length;
        this.entries.update((entries) => [...entries, ...named.filter(isThere)]);
        this.noMoreEntries.set(visits.length < pageSize);
      }
    } catch (e) {
      this.logger.error(e);
      this.failed.set(e);
    } finally {
      await scroll?.complete();
    }
  }

  protected close(entry: HistoryEntry): void {
    void this.dialog.close(entry);
  }
}

const isThere = (entry: HistoryEntry): entry is HistoryEntry & RecentHistoryItem => Boolean(entry.contentParams);
