import { Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { injectCategoryServices, injectContentUpdates } from '../../../components/category/category-services';
import { ContentOpening } from '../../../components/category/open-content';
import { placeOf } from '../../../components/category/results/category-fulltext-page';
import { ResultsFrame } from '../../../components/category/results/results-frame';
import { type HitSource, ResultsPage } from '../../../components/category/results/results-page';
import type { SearchSorting } from '../../../content/category-service';
import {
  CrossSearch,
  type CrossSearchOutput,
  type HomeSearchResult,
  type SearchScope,
} from '../../../content/cross-search';
import type { ModuleRecord } from '../../../content/module-record';
import {
  categoryKeys,
  type CategoryKey,
  contentParamsKey,
  type ContentParams,
} from '../../../services/content-address';
import { HomeService } from '../../../services/home';
import { flagsOfMarks, type SearchFlags } from '../../../services/search-text';
import { moduleLabel } from '../search/module-label';

const moduleKey = (section: CategoryKey, id: number) => `${section} ${id}`;
const sectionTitle = (section: CategoryKey) => `SECTION_${section.toUpperCase()}`;

/** The hits of a search over all kinds of text. Each is read in the tab of its kind. */
@Component({
  selector: 'page-home-fulltext',
  imports: [ResultsFrame],
  template: `<results-frame [page]="this" />`,
})
export class HomeSearchPage extends ResultsPage<HomeSearchResult> {
  private readonly services = injectCategoryServices();
  private readonly opening = inject(ContentOpening);
  private readonly crossSearch = new CrossSearch(this.services, this.logger);
  /** Those that were searched. */
  private modules = new Map<string, CrossSearchOutput['searched'][0]>();
  private outdated = false;

  constructor() {
    super({
      morePage: 'home-fulltext-more',
      filters: [
        {
          name: 'sections',
          allKey: 'HOME_SEARCH_ALL',
          valuesOf: ({ section }) => [section],
          chips: (hits) => {
            const found = new Set(hits.map(({ section }) => section));
            const sections = categoryKeys.filter((section) => found.has(section));
            return sections.map((value) => ({ value, label: this.texts.get(sectionTitle(value)) }));
          },
        },
      ],
      togglePreviewMode: inject(HomeService).togglePreviewMode,
    });
    injectContentUpdates()
      .pipe(takeUntilDestroyed())
      .subscribe(() => (this.outdated = true));
  }

  /** Modules come and go in other tabs. */
  ionViewWillEnter(): void {
    if (this.outdated) void this.load();
  }

  protected async search(
    flags: SearchFlags,
    text: string,
    awaited: () => boolean,
  ): Promise<readonly HomeSearchResult[]> {
    this.outdated = false;
    // Earlier versions kept the hits and not what was searched.
    const scope: SearchScope = { category: 'all', ...this.screen.params };
    const { results, searched, failed } = await this.crossSearch.search(scope, flags, text, awaited);
    if (awaited()) {
      this.modules = new Map(searched.map((one) => [moduleKey(one.section, one.module.id), one]));
      this.unsearched.set(failed.map(({ section, module }) => this.nameOf(section, module)));
    }
    return results;
  }

  protected async readHits(hits: HomeSearchResult[], flags: SearchFlags, text: string): Promise<void> {
    const unread = await this.crossSearch.readHits(hits, flags, text);
    const names = unread.map(({ section, moduleId }) =>
      this.nameOf(section, this.modules.get(moduleKey(section, moduleId))?.module),
    );
    if (names.length) this.unsearched.update((before) => [...new Set([...before, ...names])]);
  }

  protected sorted(hits: readonly HomeSearchResult[], mode: SearchSorting): Promise<readonly HomeSearchResult[]> {
    return this.crossSearch.sorted(hits, mode);
  }

  protected entryTrackBy(hit: HomeSearchResult): string {
    const place = contentParamsKey(hit.section, hit as unknown as ContentParams)!;
    return [hit.section, hit.moduleId, ...place].join(' ');
  }

  /** Of hits of a single module its name says nothing. */
  protected override sourceOf({ section, moduleId }: HomeSearchResult): HitSource | undefined {
    const module = this.modules.get(moduleKey(section, moduleId))?.module;
    return module && this.modules.size > 1
      ? { icon: `nav-${section}`, title: moduleLabel(section, module) }
      : undefined;
  }

  protected openHit(hit: HomeSearchResult): Promise<void> {
    const { section, moduleId, ...found } = hit;
    const { searchQuery } = this.screen.params;
    const { songKeys } = hit as { songKeys?: string[] };
    return this.opening.open(section, moduleId, placeOf(found) as ContentParams, {
      searchQuery,
      searchFlags: flagsOfMarks(this.activeSearchFlags, this.modules.get(moduleKey(section, moduleId))?.accentsCount),
      ...(songKeys && { songKey: songKeys[0] ?? '' }),
    });
  }

  private nameOf(section: CategoryKey, module?: ModuleRecord): string {
    const title = this.texts.get(sectionTitle(section));
    return module ? `${title} (${moduleLabel(section, module)})` : title;
  }
}
