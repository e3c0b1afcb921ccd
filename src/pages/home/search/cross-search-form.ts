import { inject, signal } from '@angular/core';
import { injectCategoryServices } from '../../../components/category/category-services';
import { FulltextSearch, type SearchRange } from '../../../components/category/home/fulltext-search';
import { Screen } from '../../../components/navigation/screen';
import type { SearchScope } from '../../../content/cross-search';
import { firstChoice } from '../../../content/module-record';
import { categoryKeys, type CategoryKey } from '../../../services/content-address';
import type { HomeService } from '../../../services/home';
import { LoggerService } from '../../../services/logger';
import { StateService } from '../../../services/navigation-state';
import { isSearchable, type SearchFlag } from '../../../services/search-text';
import { I18nService } from '../../../services/translations';
import { moduleLabel } from './module-label';

/** The module that a category's tab shows. */
interface ActiveModule {
  /** Null when the category has none. */
  id: number | null;
  title: string;
}

/** A search over all kinds of text as it is typed, and what it goes through. */
export class CrossSearchForm {
  private readonly screen = inject(Screen);
  private readonly stateService = inject(StateService);
  private readonly services = injectCategoryServices();
  private readonly i18n = inject(I18nService);
  private readonly logger = inject(LoggerService);

  readonly category = signal<SearchScope['category']>(this.screen.params['category'] ?? 'all');
  readonly contentModule = signal<'active' | 'all'>(this.screen.params['contentModule'] ?? 'active');
  /** Without those of categories whose modules can't be listed now. */
  readonly activeModules = signal<Partial<Record<CategoryKey, ActiveModule>>>({});
  readonly search: FulltextSearch;

  /** Without a store searches aren't kept; flags stand in for a choice of the reader's. */
  constructor(store?: HomeService, flags?: SearchFlag[]) {
    // Earlier searches are kept with this title in every language.
    const everything = signal<SearchRange[]>([{ title: 'All', books: [] }]);
    this.search = new FulltextSearch(store, {
      ranges: everything,
      textKey: 'searchInputValue',
      obstacle: async () => {
        if (!isSearchable(this.search.searchContentInputValue().trim())) return undefined;
        return (await this.anyModule(this.category())) ? undefined : 'GENERAL_NO_DOWNLAODED_CONTENT';
      },
      open: ({ searchQuery, searchFlags }) =>
        this.screen.push('home-fulltext', { searchQuery, searchFlags: flags ?? searchFlags, ...this.scope() }),
    });
  }

  async loadActiveModules(): Promise<void> {
    const active: Partial<Record<CategoryKey, ActiveModule>> = {};
    for (const category of categoryKeys) {
      try {
        const modules = await this.services[category].getModules();
        const open = this.stateService.navStacks[category][0]?.params['moduleId'];
        const module = modules.find(({ id }) => id === open) ?? firstChoice(modules, this.i18n.activeLanguage);
        active[category] = module ? { id: module.id, title: moduleLabel(category, module) } : { id: null, title: '-' };
      } catch (e) {
        this.logger.error(e);
      }
    }
    this.activeModules.set(active);
  }

  /** Whether there is anything to search, as far as is known. */
  async anyModule(category: SearchScope['category']): Promise<boolean> {
    await this.loadActiveModules();
    const active = this.activeModules();
    return categoryKeys.some((key) => (category === 'all' || category === key) && active[key]?.id !== null);
  }

  setActiveCategory(category: SearchScope['category']): void {
    this.category.set(category);
    this.screen.save({ category });
    // The tab may show another one by now.
    void this.loadActiveModules();
  }

  setContentModule(contentModule: 'active' | 'all'): void {
    this.contentModule.set(contentModule);
    this.screen.save({ contentModule });
  }

  private scope(): SearchScope {
    const category = this.category();
    if (category === 'all' || this.contentModule() === 'all') return { category };
    return { category, moduleId: this.activeModules()[category]?.id ?? undefined };
  }
}
