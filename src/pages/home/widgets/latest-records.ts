/*
 * Loads the latest records of one kind, has titles added and hands them to a card as rows. The
 * name of the element chooses the entry of `kinds`, which supplies the service, the heading and
 * the query. A load starts at construction, and again once notices of changes have paused for a
 * second. The position that the card emits is an index into the same records from which its rows
 * were made.
 */
import { Component, computed, ElementRef, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { debounceTime, merge } from 'rxjs';
import { ContentOpening } from '../../../components/category/open-content';
import { RecordTitles, type TitledRecord } from '../../../components/category/record-titles';
import { LoggerService } from '../../../services/logger';
import { UserContentService } from '../../../services/user-content';
import { AnnotationsService } from '../../../usercontent/annotations';
import { BookmarksService } from '../../../usercontent/bookmarks';
import { HighlightsService } from '../../../usercontent/highlights';
import { HistoryService } from '../../../usercontent/history';
import { ReadService } from '../../../usercontent/reading-list';
import { LatestCard, type LatestRow } from './latest-card';

/**
 * Functions and not ready objects, since `inject` needs an injection context: only the function of
 * the chosen kind runs, while the component is being built, and the other four services aren't
 * asked for here.
 */
const kinds = {
  read: () => {
    const service = inject(ReadService);
    return { title: 'SECTION_READ', service, latest: () => service.getLatestRead() };
  },
  history: () => {
    const service = inject(HistoryService);
    return { title: 'HOME_LAST_READ', service, latest: () => service.getLatestHistory() };
  },
  highlights: () => {
    const service = inject(HighlightsService);
    return { title: 'SECTION_HIGHLIGHTS', service, latest: () => service.getLatestHighlights() };
  },
  bookmarks: () => {
    const service = inject(BookmarksService);
    return { title: 'SECTION_BOOKMARKS', service, latest: () => service.getLatestBookmarks() };
  },
  annotations: () => {
    const service = inject(AnnotationsService);
    return { title: 'SECTION_ANNOTATIONS', service, latest: () => service.getLatestAnnotations() };
  },
};

/** The three newest records of one kind. Its element says which: `home-read`, `home-history` ... */
@Component({
  selector: 'home-read, home-history, home-highlights, home-bookmarks, home-annotations',
  imports: [LatestCard],
  template: `<latest-card
    [tab]="kind"
    [titleKey]="facts.title"
    [rows]="rows()"
    [failed]="failed()"
    (opened)="goToEntry($event)"
  />`,
})
export class LatestRecords {
  private readonly titles = inject(RecordTitles);
  private readonly opening = inject(ContentOpening);
  private readonly logger = inject(LoggerService);
  /**
   * `home-read` gives `read`, as the slice drops the five characters of `home-`. The cast checks
   * nothing, so a further name in the selector also needs an entry in `kinds` and a tab of that
   * key.
   */
  protected readonly kind = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement.localName.slice(
    'home-'.length,
  ) as keyof typeof kinds;
  /**
   * Has to stand below `kind`, because field initialisers run in order.
   */
  protected readonly facts = kinds[this.kind]();
  private readonly records = signal<readonly TitledRecord[] | undefined>(undefined);
  /**
   * Stays undefined until a load has succeeded, which the card tells apart from an empty array.
   * The order must remain that of `records`, or a tap would open the wrong one.
   */
  protected readonly rows = computed(() =>
    this.records()?.map(({ category, metaInfo, moduleTitle }): LatestRow => ({
      icon: `nav-${category}`,
      title: metaInfo,
      subtitle: moduleTitle,
    })),
  );
  protected readonly failed = signal<unknown>(false);
  private newest = 0;

  constructor() {
    // Titles count as well: the same records may have to be shown with other names.
    const changes = [
      this.facts.service.userContentUpdated$,
      inject(UserContentService).userContentUpdated$,
      this.titles.changes$,
    ];
    // Called directly, since the stream below would hold the first load back for a second.
    void this.refresh();
    // Without an argument `takeUntilDestroyed` works only in an injection context, hence here in
    // the constructor.
    merge(...changes)
      .pipe(debounceTime(1000), takeUntilDestroyed())
      .subscribe(() => void this.refresh());
  }

  private async refresh(): Promise<void> {
    // With loads 1 and 2 under way, a late result of 1 finds `newest` at 2 and is dropped, so
    // older records can't replace newer ones.
    const request = ++this.newest;
    try {
      const records = await this.titles.titled(await this.facts.latest());
      if (request !== this.newest) return;
      this.records.set(records);
      this.failed.set(false);
    } catch (e) {
      this.logger.error(e);
      // Once records are there, even an empty array, this becomes false and the old rows stay.
      // Before that the error itself is kept, from which the card makes its reason.
      this.failed.set(!this.records() && e);
    }
  }

  protected goToEntry(position: number): void {
    // The `!` holds because rows to tap exist only after `records` was set.
    this.opening.openRecord(this.records()![position]);
  }
}
