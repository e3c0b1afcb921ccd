import { Component, computed, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { BackButton } from '../../../components/back-button';
import { ChoiceSelect } from '../../../components/category/home/choice-select';
import { Pager } from '../../../components/category/pager';
import { PagerBar } from '../../../components/category/pager-bar';
import { DeletableRow } from '../../../components/deletable-row';
import { Dialogs } from '../../../components/navigation/dialogs';
import { Screen } from '../../../components/navigation/screen';
import { SafeHtmlPipe } from '../../../components/safe-html.pipe';
import { LabelPipe, TextPipe, Texts } from '../../../components/text.pipe';
import { LoggerService } from '../../../services/logger';
import type { RecentSearch } from '../../../services/recent-searches';
import { searchText, searchWords } from '../../../services/search-text';
import { allNotes, type NoteCategory, uncategorized } from '../../../usercontent/notes/note';
import { NotesService } from '../../../usercontent/notes/notes';

type StoredSearch = RecentSearch & { index: number };

/** Looks for words in all notes, in those of a category or in those without one. */
@Component({
  selector: 'page-notes-search-advanced',
  host: { class: 'ion-page' },
  imports: [
    BackButton,
    ChoiceSelect,
    DeletableRow,
    IonContent,
    IonHeader,
    IonIcon,
    IonLabel,
    IonSegment,
    IonSegmentButton,
    IonToolbar,
    LabelPipe,
    PagerBar,
    SafeHtmlPipe,
    TextPipe,
  ],
  templateUrl: './notes-search-advanced.page.html',
  styleUrl: './notes-search-advanced.page.css',
})
export class NotesSearchAdvancedPage {
  private readonly screen = inject(Screen);
  private readonly notes = inject(NotesService);
  private readonly dialogs = inject(Dialogs);
  private readonly texts = inject(Texts);
  private readonly logger = inject(LoggerService);

  private readonly params = this.screen.params;
  readonly searchInputValue = signal<string>(this.params['searchInputValue'] ?? '');
  readonly exactPhrase = signal<boolean>(this.params['exactPhrase'] ?? false);
  readonly partOfWord = signal<boolean>(this.params['partOfWord'] ?? false);
  readonly searchSectionSelected = signal<'filters' | 'recent'>('filters');
  private readonly categories = signal<readonly NoteCategory[]>([]);
  /** The ranges in which to search; each names its category. */
  protected readonly bookFilters = computed(() => [
    { value: String(allNotes), label: this.texts.get('ADVANCED_BOOK_RANGE_ALL') },
    { value: String(uncategorized), label: this.texts.get('NOTES_UNCATEGORIZED') },
    ...this.categories().map(({ id, title }) => ({ value: String(id), label: title })),
  ]);
  private readonly wanted = signal(String(this.params['categoryId'] ?? allNotes));
  /** All of them when the category is gone. */
  protected readonly bookFilter = computed(
    () => this.bookFilters().find(({ value }) => value === this.wanted()) ?? this.bookFilters()[0],
  );
  protected readonly searchPager = new Pager<StoredSearch>();

  async ionViewWillEnter(): Promise<void> {
    try {
      this.categories.set(await this.notes.getCategories());
    } catch (e) {
      this.logger.error(e);
    }
    this.refreshRecentSearch();
  }

  protected typed(text: string): void {
    this.searchInputValue.set(text);
    this.saveState();
  }

  protected chooseRange(category: string): void {
    this.wanted.set(category);
    this.saveState();
  }

  protected toggle(flag: 'exactPhrase' | 'partOfWord'): void {
    this[flag].update((on) => !on);
    this.saveState();
  }

  async searchFulltext(): Promise<void> {
    const text = searchText(this.searchInputValue());
    this.typed(text);
    if (text.length <= 2 || !searchWords(text).length) {
      return this.dialogs.notice(this.texts.get('GENERAL_SEARCH_MORE_THAN_TWO'), 3000);
    }
    const { value, label: bookRange } = this.bookFilter();
    const [exactPhrase, partOfWord] = [this.exactPhrase(), this.partOfWord()];
    this.notes.saveRecentSearch({ searchQuery: text, bookRange, exactPhrase, partOfWord });
    this.refreshRecentSearch();
    await this.screen.push('notes-fulltext', {
      searchQuery: text,
      searchFlags: [...(exactPhrase ? ['E'] : []), ...(partOfWord ? ['P'] : [])],
      categoryId: Number(value),
    });
  }

  async loadSearch({ searchQuery, bookRange, exactPhrase, partOfWord }: RecentSearch): Promise<void> {
    this.searchInputValue.set(searchQuery);
    this.exactPhrase.set(exactPhrase);
    this.partOfWord.set(partOfWord);
    this.wanted.set(this.bookFilters().find(({ label }) => label === bookRange)!.value);
    await this.searchFulltext();
  }

  deleteSearch(position: number): void {
    this.notes.deleteRecentSearch(position);
    this.refreshRecentSearch();
  }

  async clearAllRecent(): Promise<void> {
    if (!(await this.dialogs.confirmDelete(this.texts.get('ADVANCED_DELETE_ALL_QUERIES')))) return;
    this.notes.clearAllRecentSearch();
    this.refreshRecentSearch();
  }

  /** Searches in a category that is gone are left out, but stay stored. */
  private refreshRecentSearch(): void {
    const ranges = new Set(this.bookFilters().map(({ label }) => label));
    this.searchPager.entries = this.notes
      .getRecentSearches()
      .map((search, index) => ({ ...search, index }))
      .filter(({ bookRange }) => ranges.has(bookRange));
    this.searchPager.goToPage(1, 1);
  }

  private saveState(): void {
    this.screen.replace({
      searchInputValue: this.searchInputValue(),
      categoryId: Number(this.wanted()),
      exactPhrase: this.exactPhrase(),
      partOfWord: this.partOfWord(),
    });
  }
}
