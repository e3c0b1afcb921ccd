import { DestroyRef, Directive, inject, type OnInit, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { debounceTime, merge } from 'rxjs';
import { ContentOpening } from '../../components/category/open-content';
import { type RecordPlace, RecordTitles, type TitledRecord } from '../../components/category/record-titles';
import { Dialogs } from '../../components/navigation/dialogs';
import { Texts } from '../../components/text.pipe';
import { categoryKeys, type CategoryKey } from '../../services/content-address';
import { LoggerService } from '../../services/logger';
import { tabs } from '../../services/tabs';
import { UserContentService } from '../../services/user-content';
import type { DateOrder } from '../../usercontent/listing';
import { listFacts, type ListKind, listService } from './list-kinds';

export interface StoredEntry extends RecordPlace {
  /** Seconds. */
  timestamp: number;
  id?: string;
}
export type ListedEntry<Stored extends StoredEntry> = Stored & TitledRecord;

/** Entries under one heading, which can be folded away; without a weekday they stand by themselves. */
export interface ListGroup<Stored extends StoredEntry> {
  date: string;
  /** Key of its name. */
  weekday?: string;
  visible: boolean;
  entries: ListedEntry<Stored>[];
}

export interface ListPage<Stored> {
  pageCount: number;
  /** The page asked for, or the last one where there are fewer by now. */
  pageCurrent: number;
  entries: Stored[];
}

/** Milliseconds without a further notice after which the list is read again. */
const quiet = 1000;

/** Everything of one kind that the user has ever made, in all kinds of text. */
@Directive()
export abstract class UserContentList<Stored extends StoredEntry = StoredEntry> implements OnInit {
  /** Asks for one page; direction 1 begins with the oldest entries. */
  protected abstract readPage(categories: Set<CategoryKey>, direction: 1 | -1, page: number): Promise<ListPage<Stored>>;
  protected abstract grouped(entries: ListedEntry<Stored>[], before: readonly ListGroup<Stored>[]): ListGroup<Stored>[];
  protected abstract deleteAll(): Promise<void>;

  protected readonly dialogs = inject(Dialogs);
  protected readonly texts = inject(Texts);
  protected readonly logger = inject(LoggerService);
  private readonly titles = inject(RecordTitles);
  private readonly opening = inject(ContentOpening);
  private readonly userContentService = inject(UserContentService);
  private readonly destroyed = inject(DestroyRef);
  private readonly service;
  readonly facts;
  readonly tab;

  readonly loaded = signal(false);
  readonly failed = signal<unknown>(false);
  readonly showFilters = signal(false);
  /** In their usual order. */
  readonly availableCategories = signal<readonly CategoryKey[]>([]);
  /** Empty for all of them. */
  readonly showCategories = signal<ReadonlySet<CategoryKey>>(new Set());
  readonly pageCurrent = signal(0);
  readonly pageCount = signal(1);
  readonly list = signal<readonly ListGroup<Stored>[]>([]);
  sortingMode: DateOrder = 'dateDesc';
  /** Set by the screen. */
  scrollToTop = () => {};
  /** Something else than what is shown was asked for. */
  private outdated = false;
  /** Only the newest of several refreshes is shown. */
  private newest = 0;

  constructor(readonly kind: ListKind) {
    this.service = listService(kind);
    this.facts = listFacts[kind];
    this.tab = tabs.find(({ key }) => key === kind)!;
  }

  ngOnInit(): void {
    // It begins with the present direction.
    this.service.sortingMode$.pipe(takeUntilDestroyed(this.destroyed)).subscribe((mode) => {
      this.sortingMode = mode;
      this.scrollToTop();
      void this.showPage(0);
    });
    const changes = [
      this.service.userContentUpdated$,
      this.userContentService.userContentUpdated$,
      this.titles.changes$,
    ];
    merge(...changes)
      .pipe(debounceTime(quiet), takeUntilDestroyed(this.destroyed))
      .subscribe(() => void this.refreshList());
  }

  /** What is shown stays when it can't be read again, unless something else was asked for. */
  async refreshList(other = false): Promise<void> {
    const request = ++this.newest;
    this.outdated ||= other;
    let offer = () => {};
    try {
      const available = await this.service.getCategories();
      const chosen = new Set([...this.showCategories()].filter((category) => available.has(category)));
      const direction = this.sortingMode === 'dateAsc' ? 1 : -1;
      const page = await this.readPage(queried(chosen), direction, this.pageCurrent());
      offer = () => {
        this.availableCategories.set(categoryKeys.filter((category) => available.has(category)));
        this.showCategories.set(chosen);
        this.pageCount.set(page.pageCount);
        this.pageCurrent.set(page.pageCurrent);
      };
      const entries = await this.titles.titled(page.entries);
      if (request !== this.newest) return;
      offer();
      entries.sort((a, b) => direction * (a.timestamp - b.timestamp));
      this.list.set(this.grouped(entries, this.list()));
      if (!available.size) this.showFilters.set(false);
      this.loaded.set(true);
      this.failed.set(false);
      this.outdated = false;
    } catch (e) {
      this.logger.error(e);
      if (request !== this.newest) return;
      if (this.loaded() && !this.outdated) return void (await this.dialogs.failure(e));
      // Other pages and kinds of text may have titles.
      offer();
      this.list.set([]);
      this.loaded.set(false);
      this.failed.set(e);
    }
  }

  private showPage(page: number): Promise<void> {
    this.pageCurrent.set(page);
    return this.refreshList(true);
  }

  goToPreviousPage(): void {
    void this.showPage(this.pageCurrent() - 1);
  }
  goToNextPage(): void {
    void this.showPage(this.pageCurrent() + 1);
  }

  // Filter and options

  async toggleOptions(): Promise<void> {
    const choice = await this.dialogs.open<'filters' | 'delete'>(this.facts.options, {
      main: `${this.facts.options}-main`,
      kind: this.kind,
      noEntries: !this.availableCategories().length,
    });
    if (choice === 'filters') this.toggleFilters();
    if (choice !== 'delete') return;
    await this.deleted(() => this.deleteAll());
  }

  /** Without its bar there is no choice. */
  toggleFilters(): void {
    this.showFilters.update((shown) => !shown);
    if (this.showFilters() || !this.showCategories().size) return;
    this.showCategories.set(new Set());
    void this.showPage(0);
  }

  toggleFilter(category: CategoryKey): void {
    const chosen = new Set(this.showCategories());
    if (!chosen.delete(category)) chosen.add(category);
    this.showCategories.set(chosen);
    void this.showPage(0);
  }

  /** What the filter shows now. */
  protected chosenCategories(): Set<CategoryKey> {
    return queried(this.showCategories());
  }

  protected async deleted(step: () => Promise<void>): Promise<void> {
    try {
      await step();
    } catch (e) {
      this.logger.error(e);
      await this.dialogs.failure(e);
    }
    await this.refreshList();
  }

  goToEntry(entry: RecordPlace): void {
    this.opening.openRecord(entry);
  }
}

const queried = (chosen: ReadonlySet<CategoryKey>): Set<CategoryKey> => new Set(chosen.size ? chosen : categoryKeys);
