import {
  afterNextRender,
  computed,
  Directive,
  inject,
  Injector,
  type OnDestroy,
  type OnInit,
  signal,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { Subject } from 'rxjs';
import type { SearchSorting } from '../../../content/category-service';
import type { PreviewMode } from '../../../services/home';
import { LoggerService } from '../../../services/logger';
import type { SearchFlag, SearchFlags } from '../../../services/search-text';
import { SettingsService } from '../../../services/settings';
import { Dialogs } from '../../navigation/dialogs';
import type { PageName } from '../../navigation/pages';
import { Screen } from '../../navigation/screen';
import { openTextSize } from '../../text-size';
import { Texts } from '../../text.pipe';
import { Pager } from '../pager';
import { type LinePosition, ReadingPosition } from '../read/reading-position';
import { TextStyle } from '../read/text-style';
import { ChosenFilters } from './chosen-filters';
import type { HitFilter } from './hit-filters';
import { ellipseText } from './hit-preview';
import { ResultsFrame } from './results-frame';

/** What the list shows of a hit. */
export interface FoundText {
  /** The line above the text; may hold markup. */
  metaInfo: string;
  /** With the hits marked; there after `readHits`. */
  verseText?: string;
}

/** Where a hit comes from, in a list of mixed texts. */
export interface HitSource {
  icon: string;
  title: string;
}

/** With which a search opens its page of results. Whatever else the search needs travels beside it. */
export interface FulltextSearchParams {
  /** As it was typed, and is shown. */
  searchQuery: string;
  searchFlags: SearchFlag[];
}

/** Kept among the screen's parameters. The hits aren't: a restored page searches again. */
interface FulltextPageState {
  sortingMode: SearchSorting;
  previewMode: PreviewMode;
  /** The chosen chips of each filter, by its name. */
  filters: Record<string, readonly string[]>;
  /** `entryTrackBy` of the hits that were opened. */
  viewed: readonly string[];
  /** The first hit of the page that is shown, counted from 1. */
  entriesStart: number;
  /** The hit at the top, counted from 0 on its page; the place of its line is as in `LinePosition`. */
  resultIndex: number;
  character: number;
  offsetTop: number;
}

export interface ResultsFacts<Hit> {
  /** The popover behind the header's last button. */
  morePage: PageName;
  filters: readonly HitFilter<Hit>[];
  /** Hits are shown whole or shortened, as this tells; without it always whole. */
  togglePreviewMode?: Subject<PreviewMode>;
}

/** Hits on a page. */
const pageSizes: Record<PreviewMode, number> = { ellipse: 100, full: 50 };

/**
 * The hits of a search, in pages: to be narrowed, sorted and opened. Whoever searches supplies how hits are found, read,
 * sorted, named and opened. The page holds the places of all hits, and reads the texts of those that it shows.
 */
@Directive()
export abstract class ResultsPage<Hit extends FoundText> implements OnInit, OnDestroy {
  /** All hits: best match first, or in reading order when parts of words are sought. A long search can end early. */
  protected abstract search(flags: SearchFlags, text: string, awaited: () => boolean): Promise<readonly Hit[]>;
  /** Gives the hits their texts. */
  protected abstract readHits(hits: Hit[], flags: SearchFlags, text: string): Promise<void>;
  protected abstract sorted(hits: readonly Hit[], mode: SearchSorting): Promise<readonly Hit[]>;
  /** Names a hit among all, also tomorrow. */
  protected abstract entryTrackBy(hit: Hit): string;
  protected abstract openHit(hit: Hit): Promise<void>;
  protected sourceOf?(hit: Hit): HitSource | undefined;

  protected readonly screen = inject(Screen);
  protected readonly dialogs = inject(Dialogs);
  protected readonly texts = inject(Texts);
  protected readonly logger = inject(LoggerService);
  private readonly settings = inject(SettingsService);
  private readonly injector = inject(Injector);
  private readonly frame = viewChild.required(ResultsFrame);

  readonly activeSearchQueryText: string = this.screen.params['searchQuery'];
  protected readonly activeSearchFlags: SearchFlags = new Set<SearchFlag>(this.screen.params['searchFlags'] ?? []);
  readonly searchFlagsVisible = computed(() =>
    (['E', 'P'] as const)
      .filter((flag) => this.activeSearchFlags.has(flag))
      .map((flag) => this.texts.get(`ADVANCED_${flag}`))
      .join(''),
  );
  readonly fontSize = new TextStyle().fontSize;

  readonly sortings: readonly SearchSorting[] = this.ranked
    ? ['relevanceAsc', 'relevanceDesc', 'numberAsc', 'numberDesc']
    : ['numberAsc', 'numberDesc'];
  /** In which the search gives the hits. */
  private readonly firstSorting = this.ranked ? 'relevanceDesc' : 'numberAsc';
  readonly sortingMode = signal<SearchSorting>(this.screen.params['sortingMode'] ?? this.firstSorting);
  readonly previewMode = signal<PreviewMode>('full');

  /** In the chosen order; absent until the search has ended. */
  readonly results = signal<readonly Hit[] | undefined>(undefined);
  readonly failed = signal<unknown>(false);
  /** The names of what couldn't be searched, while the rest could. */
  readonly unsearched = signal<readonly string[]>([]);
  readonly filters: ChosenFilters<Hit>;

  readonly searchPager = new Pager<Hit>();
  private readonly viewed = signal<ReadonlySet<string>>(new Set(this.screen.params['viewed'] ?? []));
  /** The hits of the page, once their texts are there. */
  private readonly shown = signal<readonly Hit[]>([]);
  readonly rows = computed(() =>
    this.shown().map((hit) => {
      const key = this.entryTrackBy(hit);
      const text = hit.verseText ?? '';
      const textVisible = this.previewMode() === 'ellipse' ? this.ellipseText(text) : text;
      const viewed = this.viewed().has(key);
      return { hit, key, source: this.sourceOf?.(hit), metaInfo: hit.metaInfo, textVisible, viewed };
    }),
  );
  readonly position = new ReadingPosition({
    texts: () => this.frame().texts(),
    scroller: () => this.scroller(),
    top: () => this.frame().top(),
    coveredTop: () => 0,
  });
  /** To be shown when the page has come. */
  private line?: LinePosition;
  private stopWatching?: () => void;
  /** Only the newest of several searches counts, and of several pages. */
  private newestSearch = 0;
  private newestPage = 0;

  constructor(readonly facts: ResultsFacts<Hit>) {
    const hits = () => this.results() ?? [];
    this.filters = new ChosenFilters(facts.filters, hits, () => this.displayResults(), this.screen.params['filters']);
    if (facts.togglePreviewMode) {
      this.previewMode.set(this.screen.params['previewMode'] ?? 'ellipse');
      facts.togglePreviewMode.pipe(takeUntilDestroyed()).subscribe((mode) => this.switchPreviewMode(mode));
    }
    this.searchPager.setMaxEntriesPerPage(pageSizes[this.previewMode()]);
    this.searchPager.addListener((direction) => void this.showPage(direction));
    this.position.rested$.pipe(takeUntilDestroyed()).subscribe(() => this.saveScrollPosition());
  }

  /** Whether the search tells better hits from worse; for parts of words none does. */
  protected get ranked(): boolean {
    return !this.activeSearchFlags.has('P');
  }

  ngOnInit(): void {
    void this.load();
  }

  ngOnDestroy(): void {
    this.newestSearch++;
    this.newestPage++;
    this.stopWatching?.();
  }

  /** Searches; again after a failure, and when the searched texts have changed. */
  async load(): Promise<void> {
    const request = ++this.newestSearch;
    try {
      this.failed.set(false);
      const awaited = () => request === this.newestSearch;
      const results = await this.search(this.activeSearchFlags, this.activeSearchQueryText, awaited);
      if (!awaited()) return;
      const mode = this.sortingMode();
      const sorted = mode === this.firstSorting ? results : await this.sorted(results, mode);
      if (!awaited()) return;
      this.results.set(sorted);
      this.displayResults(true);
      // Chosen while the hits were being sorted.
      if (mode !== this.sortingMode()) await this.sortingModeChanged(this.sortingMode());
    } catch (e) {
      if (request !== this.newestSearch) return;
      this.logger.error(e);
      if (this.results()) await this.dialogs.failure(e);
      else this.failed.set(e);
    }
  }

  /** Shows the first page of the hits that pass the filters, or the one that was shown before. None while they are sought. */
  displayResults(restoring = false): void {
    if (!this.results()) return;
    this.searchPager.entries = this.filters.passing();
    const { entriesStart = 1, resultIndex, character = 0, offsetTop = 0 } = this.screen.params;
    this.line = restoring && resultIndex ? { verse: String(resultIndex), character, top: offsetTop } : undefined;
    this.searchPager.goToPage(1, restoring ? entriesStart : 1);
  }

  scroller(): HTMLElement {
    return this.frame().scroller;
  }

  async sortingModeChanged(mode: string): Promise<void> {
    this.sortingMode.set(mode as SearchSorting);
    const before = this.results();
    if (!before) return;
    const sorted = await this.sorted(before, this.sortingMode());
    // A newer search or order counts.
    if (this.results() !== before || this.sortingMode() !== mode) return;
    this.results.set(sorted);
    this.displayResults();
  }

  async togglePopover(event: Event): Promise<void> {
    const choice = await this.dialogs.popover(this.facts.morePage, event, {
      previewMode: this.previewMode(),
      togglePreviewMode: this.facts.togglePreviewMode,
    });
    if (choice === 'sorting') this.frame().toggleSorting(event);
    if (choice === 'settings-textsettings') openTextSize(this.dialogs, event);
  }

  async goToResult({ hit, key }: { hit: Hit; key: string }): Promise<void> {
    this.viewed.update((viewed) => new Set(viewed).add(key));
    this.saveScrollPosition();
    await this.openHit(hit);
  }

  /** The surroundings of the first hit in a long text. */
  protected ellipseText(text: string): string {
    return ellipseText(text);
  }

  private switchPreviewMode(mode: PreviewMode): void {
    if (mode === this.previewMode()) return;
    this.previewMode.set(mode);
    this.searchPager.setMaxEntriesPerPage(pageSizes[mode]);
    this.displayResults();
  }

  /** Until the page's texts are there, the one before stays. Without them only a new search helps. */
  private async showPage(direction: 1 | -1): Promise<void> {
    const request = ++this.newestPage;
    const hits = [...this.searchPager.visibleEntries];
    try {
      await Promise.all([this.readHits(hits, this.activeSearchFlags, this.activeSearchQueryText), this.frame().ready]);
      if (request !== this.newestPage) return;
      this.shown.set(hits);
      afterNextRender({ mixedReadWrite: () => this.arrive(direction) }, { injector: this.injector });
    } catch (e) {
      this.logger.error(e);
      if (request !== this.newestPage) return;
      // The list goes, and with it what was watched.
      this.stopWatching?.();
      this.stopWatching = undefined;
      this.results.set(undefined);
      this.failed.set(e);
    }
  }

  /** Runs before the browser paints the new page. */
  private arrive(direction: 1 | -1): void {
    this.stopWatching ??= this.position.watch(this.frame().list());
    if (this.line) this.position.hold(this.line);
    else if (direction > 0) this.position.showTop();
    else this.position.moveOn(this.scroller().scrollHeight);
    this.line = undefined;
    this.saveScrollPosition();
  }

  /** Keeps the hit at the top, with all that is chosen. */
  private saveScrollPosition(): void {
    if (!this.settings.isAppLoaded()) return;
    const { verse = 0, character = 0, top: offsetTop = 0 } = this.position.line ?? {};
    const state: FulltextPageState = {
      sortingMode: this.sortingMode(),
      previewMode: this.previewMode(),
      filters: this.filters.chosen(),
      viewed: [...this.viewed()],
      entriesStart: this.searchPager.entriesStart,
      resultIndex: Number(verse),
      character,
      offsetTop,
    };
    this.screen.save(state);
  }
}
