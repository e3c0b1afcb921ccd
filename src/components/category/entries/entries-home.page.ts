import { computed, Directive, inject, linkedSignal, signal } from '@angular/core';
import type { ListedRow } from '../../../content/entries/entry-module';
import type { NumberedEntriesService } from '../../../content/entries/entry-service';
import type { AnyEntryModule } from '../../../content/entries/entry-sources';
import type { ModuleRecord } from '../../../content/module-record';
import { I18nService } from '../../../services/translations';
import { PAGES } from '../../navigation/pages';
import { whenQuiet } from '../../navigation/when-quiet';
import { EntryHomePage, type EntryListingFacts } from '../home/entry-home-page';
import type { SearchRange } from '../home/fulltext-search';
import { type EntryLine, entryLines, foundLines, sortedLines } from './entry-rows';

/** The songs of a songbook, or the poems of a poem book. */
@Directive()
export abstract class EntriesHomePage extends EntryHomePage<ListedRow, EntryLine> {
  /** Online nothing is ever new. */
  override readonly displayOffered = !this.browser;
  private readonly languageNames = signal<Record<string, string>>({});
  readonly languages = computed(() => [
    { value: '', label: this.texts.get('HOME_DISPLAY_ALL') },
    ...[...new Set(this.entries()?.map((row) => row.language_code))]
      .sort()
      .map((code) => ({ value: code, label: `${code.toUpperCase()} ${this.languageNames()[code] ?? ''}` })),
  ]);
  /** Empty for all of them. Another book begins with all. */
  private readonly languageChosen = linkedSignal({ source: this.activeModuleId, computation: () => '' });
  readonly languageDisplayed = computed(
    () => this.languages().find(({ value }) => value === this.languageChosen())?.value ?? '',
  );

  constructor(
    private readonly service: NumberedEntriesService<AnyEntryModule>,
    names: Pick<EntryListingFacts, 'moduleLabel' | 'filterHint' | 'entries'>,
  ) {
    const category = service.category as 'songs' | 'poems';
    const texts = category.toUpperCase();
    super(service, {
      section: category,
      label: `SECTION_${texts}`,
      ...names,
      orders: { numberAsc: '123', numberDesc: '321', titleAsc: 'A-Z', titleDesc: 'Z-A' },
      modulesPage: `${category}-home-modules`,
      displayPage: `${category}-home-search`,
      resultsPage: `${category}-fulltext`,
      updated: `SETTINGS_CONTENT_MODULES_${texts}_UPDATED`,
    });
    // The first song is wanted as quickly as all others.
    const pages = inject(PAGES);
    void whenQuiet().then(() => pages[`${category}-read`].load().catch(() => {}));
    // Without their names, languages are offered by their codes.
    void inject(I18nService).getContentLanguages().then((names) => this.languageNames.set(names), () => {}); // prettier-ignore
  }

  protected async load(moduleId: number): Promise<ListedRow[]> {
    const [module, updates] = await Promise.all([
      this.service.getModule(moduleId),
      this.service.getNewNumbers(moduleId),
    ]);
    return module.getRows(updates);
  }

  protected sortEntries(entries: readonly ListedRow[], mode: string): EntryLine[] {
    const { languages, language = '' } = this.activeModule() ?? {};
    const lines = entryLines(entries, this.languageDisplayed(), languages ?? [language]);
    return sortedLines(lines, mode, this.showNewEntries());
  }

  protected searchEntries(lines: readonly EntryLine[], pattern: RegExp): EntryLine[] {
    return foundLines(lines, pattern);
  }

  protected moduleTitle(module: ModuleRecord): string {
    return module.title;
  }

  /** There is nothing to choose from. The whole has another name here than elsewhere, under which it is stored. */
  protected override searchRanges(): readonly SearchRange[] {
    return [{ title: this.texts.get('ADVANCED_BOOK_RANGE_LOADING'), books: [] }];
  }

  displayLanguageChanged(code: string): void {
    this.languageChosen.set(code);
    this.position.scrollToTop();
  }

  /** Its languages to choose from, or at once its text. */
  goToEntry({ entry, translations }: EntryLine): Promise<void> {
    return this.open(translations.length > 1 ? 'translations' : 'read', entry);
  }

  /** At once its text, whatever its languages: the congregation is already standing. A number means that very one. */
  override openFound(): void {
    const found = this.searchResults();
    const typed = this.searchListingInputValue().trim();
    const line = found.find(({ key }) => String(key) === typed) ?? found[0];
    if (line) void this.open('read', line.entry);
  }

  private async open(page: 'translations' | 'read', entry: ListedRow): Promise<void> {
    const moduleId = this.activeModuleId()!;
    const { category } = this.service;
    const address = (await this.service.getModule(moduleId)).addressOf(entry);
    await this.screen.push(`${category as 'songs' | 'poems'}-${page}`, { ...address, moduleId });
  }
}
