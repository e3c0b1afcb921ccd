/*
 * Gives the shared home page what is particular to sermons, with texts, page names and date orders
 * chosen by the category of the sermon service. Rows go from `load` through `sortEntries` or
 * `searchEntries`, which hand them to the functions of the listing, and a picked row ends in
 * `goToSermon`. The series titles of a module take a second path: `load` puts them into a signal,
 * and `searchRanges` turns them into ranges for the full-text search.
 */
import { Directive, inject, signal } from '@angular/core';
import { EntryHomePage } from '../../../components/category/home/entry-home-page';
import type { SearchRange } from '../../../components/category/home/fulltext-search';
import type { ModuleRecord } from '../../../content/module-record';
import { SermonService } from '../../../content/sermons/sermon-service';
import { collections } from '../collections';
import { openSermon } from '../open-sermon';
import { foundSermons, sermonRow, type SermonRow, sortedSermons } from './sermon-listing';

/** The sermons of a collection, in one language. */
@Directive()
export abstract class SermonHomePage extends EntryHomePage<SermonRow, SermonRow> {
  private readonly sermons = inject(SermonService);
  /** By module; they come behind its sermons. */
  private readonly series = signal<ReadonlyMap<number, readonly string[]>>(new Map());

  constructor() {
    // The service is injected again here because `this.sermons` can't be read before `super` has
    // run. A category `message` gives the label `SECTION_MESSAGE` and the page `message-fulltext`.
    const { category } = inject(SermonService);
    const [dateAsc, dateDesc] = collections[category].dateOrders;
    super(inject(SermonService), {
      section: 'sermons',
      label: 'MSGKOR_HOME_SERMONS',
      moduleLabel: `SECTION_${category.toUpperCase()}`,
      filterHint: 'MSGKOR_HOME_SERMONS_PLACEHOLDER',
      orders: { dateAsc, dateDesc, titleAsc: 'A-Z', titleDesc: 'Z-A', seriesAsc: 'A-Z', seriesDesc: 'Z-A' },
      entries: 'GENERAL_SERMONS',
      updated: 'SETTINGS_CONTENT_MODULES_SERMONS_UPDATED',
      modulesPage: `${category}-home-modules`,
      displayPage: `${category}-home-search`,
      resultsPage: `${category}-fulltext`,
      rangeLabel: 'ADVANCED_SERIES',
    });
  }

  /**
   * Titles and series share the labels A-Z and Z-A, so the modes that start with `series` get a
   * word in front to tell them apart.
   */
  override sortingLabel(mode: string): string {
    const series = mode.startsWith('series') ? `${this.texts.get('ADVANCED_SERIES')} ` : '';
    return series + super.sortingLabel(mode);
  }

  protected async load(moduleId: number): Promise<SermonRow[]> {
    const [module, updates] = await Promise.all([
      this.sermons.getModule(moduleId),
      this.sermons.getSermonsUpdates(moduleId),
    ]);
    const sermons = await module.getSermons(updates);
    // Not awaited, so that the list needn't wait for the series, and a failure here costs only the
    // extra search ranges. The map is copied because a signal doesn't notify when it is given the
    // same object again.
    module.getSermonSeries().then(
      (series) => this.series.update((known) => new Map(known).set(moduleId, series)),
      (e: unknown) => this.logger.error(e),
    );
    return sermons.map(sermonRow);
  }

  protected override searchRanges(): readonly SearchRange[] {
    // Empty until the series of the active module have arrived; then only the inherited ranges are
    // offered.
    const series = this.series().get(this.activeModuleId()!) ?? [];
    return [...super.searchRanges(), ...series.map((title) => ({ title, books: [title] }))];
  }

  protected sortEntries(sermons: readonly SermonRow[], mode: string): SermonRow[] {
    return sortedSermons(sermons, mode, this.showNewEntries(), this.sermons.compareDates);
  }

  protected searchEntries(rows: readonly SermonRow[], pattern: RegExp): SermonRow[] {
    return foundSermons(rows, pattern);
  }

  protected moduleTitle({ language }: ModuleRecord): string {
    return language.toUpperCase();
  }

  protected goToSermon(sermon: SermonRow): void {
    const moduleId = this.activeModuleId()!;
    const { translations, sermonDatetime, sermonTitle } = sermon;
    // With one translation there is nothing to choose, so the sermon opens directly; with three,
    // say, the list of translations comes first.
    if (translations === 1) void openSermon(this.screen, this.sermons, moduleId, sermon);
    else void this.screen.push(`${this.sermons.category}-translations`, { moduleId, sermonDatetime, sermonTitle });
  }
}
