import { categoryKeys, type CategoryKey } from '../services/content-address';
import { sortedInSteps } from '../services/in-steps';
import type { LoggerService } from '../services/logger';
import type { SearchFlags } from '../services/search-text';
import { relevanceOrders, type CategoryService, type SearchSorting } from './category-service';
import { oneLine } from './entries/verse-text';
import type { SearchResult } from './module-database';
import type { ModuleRecord } from './module-record';

/** What is searched: the texts of all kinds, of one kind, or of one module. */
export interface SearchScope {
  category: CategoryKey | 'all';
  /** Only within one kind. */
  moduleId?: number;
}

export interface HomeSearchResult extends SearchResult {
  section: CategoryKey;
  moduleId: number;
}

interface SearchedModule {
  section: CategoryKey;
  module: ModuleRecord;
  accentsCount?: boolean;
}

export interface CrossSearchOutput {
  results: HomeSearchResult[];
  searched: SearchedModule[];
  /** What couldn't be; without a module when those of a category couldn't even be listed. */
  failed: (Pick<SearchedModule, 'section'> & Partial<SearchedModule>)[];
}

/** Searches the modules of several categories as if they were one. */
export class CrossSearch {
  constructor(
    private readonly services: Record<CategoryKey, CategoryService>,
    private readonly logger: LoggerService,
  ) {}

  /**
   * Best match first, or in reading order in a search for parts of words. What fails costs only its own hits; when
   * nothing could be searched, the search itself fails. It ends early when nobody waits for it any more.
   */
  async search(
    scope: SearchScope,
    flags: SearchFlags,
    text: string,
    awaited: () => boolean = () => true,
  ): Promise<CrossSearchOutput> {
    const output: CrossSearchOutput = { results: [], searched: [], failed: [] };
    let failure: unknown;
    const failed = (e: unknown, what: CrossSearchOutput['failed'][0]) => {
      this.logger.error(e);
      output.failed.push(what);
      failure = e;
    };
    for (const section of categoryKeys.filter((key) => scope.category === 'all' || scope.category === key)) {
      const modules = await this.services[section].getModules().catch((e: unknown) => {
        failed(e, { section });
        return [];
      });
      for (const module of modules.filter(({ id }) => scope.moduleId === undefined || scope.moduleId === id)) {
        if (!awaited()) return output;
        try {
          const accentsCount = await this.searchModule({ section, module }, flags, text, output.results);
          output.searched.push({ section, module, accentsCount });
        } catch (e) {
          failed(e, { section, module });
        }
      }
    }
    if (failure && !output.searched.length) throw failure;
    output.results = await this.sorted(output.results, flags.has('P') ? 'numberAsc' : 'relevanceDesc');
    return output;
  }

  private async searchModule(
    { section, module: { id: moduleId } }: SearchedModule,
    flags: SearchFlags,
    text: string,
    results: HomeSearchResult[],
  ): Promise<boolean | undefined> {
    const module = await this.services[section].getModule(moduleId);
    const found = await module.searchFulltext(flags, text);
    for (const hit of found.results) results.push(Object.assign(hit, { section, moduleId }));
    return found.accentsCount;
  }

  /** Gives hits their texts. Answers one hit of each module whose texts can't be read now. */
  async readHits(hits: HomeSearchResult[], flags: SearchFlags, text: string): Promise<HomeSearchResult[]> {
    const unread: HomeSearchResult[] = [];
    const modules = new Map<string, HomeSearchResult[]>();
    for (const hit of hits) {
      const module = `${hit.section} ${hit.moduleId}`;
      modules.set(module, [...(modules.get(module) ?? []), hit]);
    }
    await Promise.all(
      [...modules.values()].map(async (own) => {
        const [{ section, moduleId }] = own;
        try {
          await (await this.services[section].getModule(moduleId)).readHits(own, flags, text);
          if (section !== 'songs' && section !== 'poems') return;
          for (const hit of own) hit.verseText = oneLine(hit.verseText!);
        } catch (e) {
          this.logger.error(e);
          unread.push(own[0]);
        }
      }),
    );
    return unread;
  }

  /** By relevance all together, by number one category after the other. */
  async sorted(hits: readonly HomeSearchResult[], sorting: SearchSorting): Promise<HomeSearchResult[]> {
    if (sorting === 'relevanceAsc' || sorting === 'relevanceDesc') {
      return sortedInSteps(hits, relevanceOrders[sorting]);
    }
    const sections = sorting === 'numberAsc' ? categoryKeys : categoryKeys.toReversed();
    const ownOf = (section: CategoryKey) => hits.filter((hit) => hit.section === section);
    const sorted = sections.map((key) => sortedInSteps(ownOf(key), this.services[key].searchOrder(sorting)));
    return (await Promise.all(sorted)).flat();
  }
}
