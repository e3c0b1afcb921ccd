import { afterNextRender, computed, DestroyRef, Directive, inject, Injector, type OnInit, signal } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { BehaviorSubject, merge, skip } from 'rxjs';
import { ListingPosition } from '../../components/category/home/listing-position';
import { PagedListing } from '../../components/category/home/paged-listing';
import { Dialogs } from '../../components/navigation/dialogs';
import { Screen } from '../../components/navigation/screen';
import { Texts } from '../../components/text.pipe';
import { LoggerService } from '../../services/logger';
import { asMarkup } from '../../services/mark-text';
import { filterPattern, markHits } from '../../services/search-text';
import { UserContentService } from '../../services/user-content';
import { NotesService } from '../../usercontent/notes/notes';
import { sorted, type ListedRow, type NotesOrder } from './sorting';

/** What the lists of categories and of notes have in common: order, filter by title, pages, and following every change. */
@Directive()
export abstract class NotesListing<Row extends ListedRow> implements OnInit {
  protected abstract read(): Promise<readonly Row[]>;

  protected readonly screen = inject(Screen);
  protected readonly categoryService = inject(NotesService);
  protected readonly dialogs = inject(Dialogs);
  protected readonly texts = inject(Texts);
  protected readonly logger = inject(LoggerService);
  private readonly injector = inject(Injector);
  private readonly destroyed = inject(DestroyRef);

  /** The options dialog reads it, and chooses through it. */
  protected readonly sortingMode = new BehaviorSubject<NotesOrder>(this.screen.params['sortingMode'] ?? 'dateDesc');
  private readonly sorting = toSignal(this.sortingMode, { requireSync: true });
  readonly searchInputValue = signal<string>(this.screen.params['searchInputValue'] ?? '');
  /** Absent until they were read. */
  readonly rows = signal<readonly Row[] | undefined>(undefined);
  readonly failed = signal<unknown>(false);
  private readonly sortedRows = computed(() => sorted(this.rows() ?? [], this.sorting()));
  private readonly pattern = computed(() =>
    this.searchInputValue() ? filterPattern(this.searchInputValue()) : undefined,
  );
  private readonly searchResults = computed(() => {
    const pattern = this.pattern();
    return pattern ? this.sortedRows().filter(({ title }) => title.search(pattern) >= 0) : [];
  });

  readonly position = new ListingPosition(
    this.screen,
    signal(true),
    computed(() => this.searchInputValue() !== ''),
  );
  private readonly listingPager = new PagedListing(this.sortedRows, this.screen, this.position, 'entriesStart');
  private readonly listingSearchPager = new PagedListing(
    this.searchResults,
    this.screen,
    this.position,
    'searchEntriesStart',
  );
  readonly pager = computed(() => (this.searchInputValue() ? this.listingSearchPager : this.listingPager));
  /** With what the filter has found marked. */
  readonly visible = computed(() =>
    this.pager().visibleEntries.map((row) => ({ ...row, titleVisible: markHits(asMarkup(row.title), this.pattern()) })),
  );

  private inFront = false;
  private outdated = false;
  private newest = 0;

  constructor() {
    const { categoriesUpdated$, notesUpdated$ } = this.categoryService;
    merge(inject(UserContentService).userContentUpdated$, categoriesUpdated$, notesUpdated$)
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.changed());
    this.sortingMode.pipe(skip(1), takeUntilDestroyed()).subscribe((sortingMode) => {
      this.screen.save({ sortingMode });
      this.position.scrollToTop();
    });
  }

  async ngOnInit(): Promise<void> {
    await this.refreshContent();
    if (this.destroyed.destroyed) return;
    afterNextRender({ mixedReadWrite: () => this.position.restore() }, { injector: this.injector });
  }

  ionViewWillEnter(): void {
    this.inFront = true;
    if (this.outdated) void this.refreshContent();
  }

  ionViewWillLeave(): void {
    this.inFront = false;
  }

  /** What is shown stays until the new rows are there, and when that fails. */
  async refreshContent(): Promise<void> {
    const request = ++this.newest;
    this.outdated = false;
    try {
      this.failed.set(false);
      const rows = await this.read();
      if (request === this.newest) this.rows.set(rows);
    } catch (e) {
      this.logger.error(e);
      if (this.rows()) await this.dialogs.failure(e);
      else this.failed.set(e);
    }
  }

  searchEntries(typed: string): void {
    this.searchInputValue.set(typed);
    this.screen.save({ searchInputValue: typed });
    this.position.scrollToTop();
  }

  /** Asks, deletes, and tells of a failure. The notice of the change reloads the list. */
  protected async deleteAfter(question: string, deletion: () => Promise<void>): Promise<void> {
    if (await this.dialogs.confirmDelete(this.texts.get(question))) await this.tried(deletion);
  }

  protected async tried(step: () => Promise<void>): Promise<void> {
    try {
      await step();
    } catch (e) {
      this.logger.error(e);
      await this.dialogs.failure(e);
    }
  }

  /** While a note is written, the lists behind it need not follow every save. */
  private changed(): void {
    if (this.inFront) void this.refreshContent();
    else this.outdated = true;
  }
}
