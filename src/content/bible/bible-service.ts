import { xhrGet } from '../../platform/requests';
import type { BibleContentParams } from '../../services/content-address';
import { CategoryService, type ContentNeeds } from '../category-service';
import type { MediaListItem } from '../module-record';
import { once } from '../../services/once';
import { StoredChoice } from '../../services/stored-choice';
import { verseRanges } from '../verse-ranges';
import type { BibleModuleDatabase, BibleSearchResult, BibleVerseTranslation, TSKBase } from './bible-module';
import { InstalledBibles, OnlineBibles, type BibleMeta, type BibleSource } from './bible-sources';

export class BibleService extends CategoryService<BibleModuleDatabase, BibleMeta> {
  protected readonly source: BibleSource = this.catalogue
    ? new InstalledBibles(this.catalogue, this.needs.loggerService)
    : new OnlineBibles(this.api);

  private readonly grid = new StoredChoice<boolean>(this.needs.values, 'bibleDisplayGrid', true);
  private readonly shading = new StoredChoice<boolean>(this.needs.values, 'bibleTitleShading', true);
  private readonly numbers = new StoredChoice<boolean>(this.needs.values, 'bibleShowBookNumbers', true);
  readonly toggleDisplayGrid$ = this.grid.changes$;
  readonly toggleTitleShading$ = this.shading.changes$;
  readonly toggleBookNumbers$ = this.numbers.changes$;

  private readonly readTSKBase = once(async () => {
    const references: unknown = (await xhrGet('assets/content/bibles/tsk.json')).json();
    return references as TSKBase;
  });

  constructor(needs: ContentNeeds) {
    super('bible', needs);
  }

  /** From what is known already: lists ask for an entry's titles first. */
  override async getModuleMeta(id: number): Promise<{ title: string } | undefined> {
    const meta = this.cachedModulesAndEntriesMeta.get(id);
    return meta && { title: meta.title };
  }

  protected withTitles(params: BibleContentParams, meta: BibleMeta): BibleContentParams | undefined {
    const bookTitle = meta.books.get(params.bookNumber);
    return bookTitle === undefined ? undefined : { ...params, bookTitle };
  }

  /** The cross references, about five megabytes; online the reader API has them. */
  async loadTSKBase(): Promise<TSKBase | undefined> {
    return this.catalogue && this.readTSKBase();
  }

  getReference({ bookTitle, chapterNumber }: BibleContentParams, verses: number[] = []): string {
    return `${bookTitle} ${chapterNumber}${verses.length ? `:${verseRanges(verses)}` : ''}`;
  }

  /** One verse in every translation that has it. The book's number is that of the given module. */
  getVerseTranslations(
    moduleId: number,
    book: number,
    chapter: number,
    verse: number,
  ): Promise<BibleVerseTranslation[]> {
    return this.source.getVerseTranslations(moduleId, book, chapter, verse);
  }

  get displayGrid(): boolean {
    return this.grid.value;
  }
  set displayGrid(on: boolean) {
    this.grid.value = on;
  }

  get titleShading(): boolean {
    return this.shading.value;
  }
  set titleShading(on: boolean) {
    this.shading.value = on;
  }

  get showBookNumbers(): boolean {
    return this.numbers.value;
  }
  set showBookNumbers(on: boolean) {
    this.numbers.value = on;
  }

  protected comparePlaces = (a: BibleSearchResult, b: BibleSearchResult): number =>
    a.bookNumber - b.bookNumber || a.chapterNumber - b.chapterNumber || a.verseNumber - b.verseNumber;

  // Bibles have no recordings.
  async checkAudioDownloaded(): Promise<boolean> {
    return false;
  }
  async getMediaModules(): Promise<MediaListItem[]> {
    return [];
  }
  async getMediaEntries(): Promise<MediaListItem[]> {
    return [];
  }
  async getMediaTranslations(): Promise<MediaListItem[]> {
    return [];
  }
  async downloadMediaModule(): Promise<void> {}
  async downloadMediaEntry(): Promise<void> {}
  async downloadMediaTranslation(): Promise<void> {}
  async deleteMediaModules(): Promise<void> {}
  async deleteMediaModule(): Promise<void> {}
  async deleteMediaEntry(): Promise<void> {}
  async deleteMediaTranslation(): Promise<void> {}
}
