/*
 * Joins the general service for numbered entries to poems: it chooses where the books come from
 * and settles how a poem is cited and how hits are ordered.
 */
import type { PoemContentParams } from '../../services/content-address';
import type { GlobalPlayerService } from '../../services/player/global-player';
import type { ContentNeeds } from '../category-service';
import { compareCodes, NumberedEntriesService } from '../entries/entry-service';
import type { EntriesMeta } from '../entries/entry-sources';
import type { ModuleSource } from '../module-source';
import { verseRanges } from '../verse-ranges';
import { poemKind, type PoemSearchResult, type PoemsModuleDatabase } from './poems-module';
import { InstalledPoems, OnlinePoems } from './poems-sources';

export class PoemsService extends NumberedEntriesService<PoemsModuleDatabase> {
  protected readonly kind = poemKind;
  /**
   * Field initialisers run after `super` has returned, so `catalogue`, `needs` and `api` are set
   * by then, but the base constructor can't use `source` yet.
   */
  protected readonly source: ModuleSource<PoemsModuleDatabase, EntriesMeta> = this.catalogue
    ? new InstalledPoems(this.catalogue, this.needs.loggerService)
    : new OnlinePoems(this.api);

  constructor(needs: ContentNeeds, player: GlobalPlayerService) {
    super('poems', needs, player);
  }

  /** The numbers of the new poems. */
  getPoemsUpdates = this.getNewNumbers;

  getReference({ poemNumber, poemTitle }: PoemContentParams, verses?: number[]): string {
    return `${poemNumber} - ${poemTitle}${verses ? ` #${verseRanges(verses)}` : ''}`;
  }

  /**
   * Each `||` goes on only when the comparison before it gives 0: number, then language, then
   * verse. Verses compare as numbers, so 2 comes before 10.
   */
  protected comparePlaces = (a: PoemSearchResult, b: PoemSearchResult): number =>
    a.poemNumber - b.poemNumber ||
    compareCodes(a.poemLanguageCode, b.poemLanguageCode) ||
    a.verseNumber - b.verseNumber;
}
