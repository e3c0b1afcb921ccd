import { Directive } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { debounceTime, filter, partition } from 'rxjs';
import type { CategoryService, SearchSorting } from '../../../content/category-service';
import type { SearchOutput, SearchResult } from '../../../content/module-database';
import { contentParamsKey, type ContentParams } from '../../../services/content-address';
import { sortedInSteps } from '../../../services/in-steps';
import { flagsOfMarks, type SearchFlags } from '../../../services/search-text';
import type { PageName } from '../../navigation/pages';
import { type FulltextSearchParams, ResultsPage, type ResultsFacts } from './results-page';

/** With which a category's home page opens its results. */
export interface CategorySearchParams extends FulltextSearchParams {
  moduleId: number;
  /** To which the search is limited: books, or series. Without any it isn't. */
  books: (number | string)[];
}

/** The address at which a hit is read, with its titles. */
export const placeOf = (hit: SearchResult): object => ({
  ...hit,
  metaInfo: undefined,
  verseText: undefined,
  relevance: undefined,
  row: undefined,
});

/** The hits of one module. A category supplies its filters, and whatever its search or its texts need besides. */
@Directive()
export abstract class CategoryFulltextPage<Hit extends SearchResult> extends ResultsPage<Hit> {
  protected readonly activeModuleId: number = this.screen.params['moduleId'];
  private accentsCount?: boolean;

  constructor(
    protected readonly categoryService: CategoryService<any>,
    facts: Omit<ResultsFacts<Hit>, 'morePage'>,
  ) {
    super({ ...facts, morePage: `${categoryService.category}-fulltext-more` as PageName });
    const changes$ = categoryService.contentUpdated$.pipe(
      // Without a list it concerns every module.
      filter(({ moduleId }) => !moduleId || moduleId.includes(this.activeModuleId)),
    );
    const [removed$, changed$] = partition(changes$, ({ type, contentParams }) => type === 'delete' && !contentParams);
    removed$.pipe(takeUntilDestroyed()).subscribe(() => void this.screen.close(false));
    // An update tells of each text.
    changed$.pipe(debounceTime(0), takeUntilDestroyed()).subscribe(() => void this.load());
  }

  protected async search(flags: SearchFlags, text: string): Promise<Hit[]> {
    const module = await this.categoryService.getModule(this.activeModuleId);
    const output: SearchOutput = await module.searchFulltext(flags, text, this.screen.params['books']);
    this.accentsCount = output.accentsCount;
    return output.results as Hit[];
  }

  protected async readHits(hits: Hit[], flags: SearchFlags, text: string): Promise<void> {
    const module = await this.categoryService.getModule(this.activeModuleId);
    await module.readHits(hits, flags, text);
  }

  protected sorted(hits: readonly Hit[], mode: SearchSorting): Promise<readonly Hit[]> {
    return sortedInSteps(hits, this.categoryService.searchOrder(mode));
  }

  protected entryTrackBy(hit: Hit): string {
    return contentParamsKey(this.categoryService.category, hit as unknown as ContentParams)!.join('-');
  }

  protected openHit(hit: Hit): Promise<void> {
    const { searchQuery } = this.screen.params;
    const searchFlags = flagsOfMarks(this.activeSearchFlags, this.accentsCount);
    const page = `${this.categoryService.category}-read` as const;
    return this.screen.push(page, { moduleId: this.activeModuleId, ...this.contentParams(hit), searchQuery, searchFlags }); // prettier-ignore
  }

  protected contentParams(hit: Hit): object {
    return placeOf(hit);
  }
}
