import { Component, computed, effect, inject, input, output, signal, untracked } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { BackButton } from '../../../components/back-button';
import { Pager } from '../../../components/category/pager';
import { PagerBar } from '../../../components/category/pager-bar';
import { SafeHtmlPipe } from '../../../components/safe-html.pipe';
import { TextPipe, Texts } from '../../../components/text.pipe';
import { asMarkup } from '../../../services/mark-text';
import { filterPattern, markHits, searchText } from '../../../services/search-text';

export interface TitledEntry {
  id: number | string;
  title: string;
  /** Shown behind the title. */
  date?: string;
}

/** Fills a step that offers entries by their titles: to find, to choose, or to make anew. */
@Component({
  selector: 'titled-choice',
  imports: [BackButton, IonContent, IonHeader, IonIcon, IonTitle, IonToolbar, PagerBar, SafeHtmlPipe, TextPipe],
  templateUrl: './titled-choice.html',
  styleUrl: './titled-choice.css',
})
export class TitledChoice<Entry extends TitledEntry> {
  private readonly texts = inject(Texts);

  /** Of the step. */
  readonly title = input.required<string>();
  readonly entries = input.required<readonly Entry[]>();
  /** Key of the hint in the field for a new title. */
  readonly newTitleHint = input.required<string>();
  readonly newTitle = signal('');
  readonly picked = output<Entry>();
  /** The title of an entry to make. */
  readonly added = output<string>();

  protected readonly searchInputValue = signal('');
  private readonly listingPager = new Pager<Entry>();
  private readonly listingSearchPager = new Pager<Entry>();
  protected readonly pager = computed(() => (this.searchInputValue() ? this.listingSearchPager : this.listingPager));
  /** Titles are plain text; what was searched for is marked in them. */
  protected readonly shown = computed(() => {
    const found = this.searchInputValue() ? filterPattern(this.searchInputValue()) : undefined;
    return this.pager().visibleEntries.map((entry) => ({ entry, title: markHits(asMarkup(entry.title), found) }));
  });

  constructor() {
    effect(() => {
      this.listingPager.entries = this.entries();
      this.listingPager.goToPage(1, untracked(() => this.listingPager.entriesStart) || 1);
    });
    effect(() => this.searchEntries());
  }

  protected add(): void {
    this.added.emit(searchText(this.newTitle()) || this.texts.get('NOTES_EDIT_UNTITLED'));
  }

  private searchEntries(): void {
    const text = this.searchInputValue();
    const found = filterPattern(text);
    this.listingSearchPager.entries = text ? this.entries().filter(({ title }) => title.search(found) >= 0) : [];
    this.listingSearchPager.goToPage(1, 1);
  }
}
