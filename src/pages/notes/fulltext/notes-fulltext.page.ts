import { Component, computed, ElementRef, inject, type OnInit, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { merge, Subject } from 'rxjs';
import { BackButton } from '../../../components/back-button';
import { ChoiceSelect } from '../../../components/category/home/choice-select';
import { ListingPosition } from '../../../components/category/home/listing-position';
import { PagedListing } from '../../../components/category/home/paged-listing';
import { PagerBar } from '../../../components/category/pager-bar';
import { ReadScrollThumb } from '../../../components/category/read/read-scroll-thumb';
import { TextStyle } from '../../../components/category/read/text-style';
import { LoadingState } from '../../../components/loading-state';
import { Dialogs } from '../../../components/navigation/dialogs';
import { Screen } from '../../../components/navigation/screen';
import { SafeHtmlPipe } from '../../../components/safe-html.pipe';
import { ControlNamePipe, Texts } from '../../../components/text.pipe';
import { BrowserService } from '../../../services/browser';
import { LoggerService } from '../../../services/logger';
import type { SearchFlag } from '../../../services/search-text';
import { UserContentService } from '../../../services/user-content';
import { allNotes, type NoteSearchResult } from '../../../usercontent/notes/note';
import { NotesService } from '../../../usercontent/notes/notes';
import { ellipseText } from './excerpt';

/** The hits of a search in the notes. */
@Component({
  selector: 'page-notes-fulltext',
  host: { class: 'ion-page' },
  imports: [
    BackButton,
    ChoiceSelect,
    ControlNamePipe,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonTitle,
    IonToolbar,
    LoadingState,
    PagerBar,
    ReadScrollThumb,
    SafeHtmlPipe,
  ],
  templateUrl: './notes-fulltext.page.html',
})
export class NotesSearchPage implements OnInit {
  private readonly screen = inject(Screen);
  private readonly notes = inject(NotesService);
  private readonly dialogs = inject(Dialogs);
  private readonly texts = inject(Texts);
  private readonly logger = inject(LoggerService);
  protected readonly phone = inject(BrowserService).phone;
  protected readonly textStyle = new TextStyle();
  private readonly content = viewChild.required(IonContent, { read: ElementRef });
  private readonly sortingSelect = viewChild.required(ChoiceSelect);

  private readonly params = this.screen.params;
  protected readonly searchQueryText: string = this.params['searchQuery'] ?? '';
  private readonly searchFlags: SearchFlag[] = Array.isArray(this.params['searchFlags'])
    ? this.params['searchFlags']
    : [];
  protected readonly searchFlagsVisible = computed(() =>
    this.searchFlags.map((flag) => this.texts.get(`ADVANCED_${flag}`)).join(''),
  );
  protected readonly sortings = [
    { value: 'numberAsc', label: '123' },
    { value: 'numberDesc', label: '321' },
  ];
  protected readonly sortingMode = signal<string>(this.params['sortingMode'] ?? 'numberAsc');
  /** Absent until they were found. */
  protected readonly results = signal<readonly NoteSearchResult[] | undefined>(undefined);
  private readonly inOrder = computed(() =>
    this.sortingMode() === 'numberAsc' ? (this.results() ?? []) : (this.results() ?? []).toReversed(),
  );
  protected readonly failed = signal(false);
  private readonly viewed = signal<ReadonlySet<string>>(new Set(this.params['viewed']));

  protected readonly listingPosition = new ListingPosition(this.screen, signal(true), signal(false));
  protected readonly searchPager = new PagedListing(this.inOrder, this.screen, this.listingPosition, 'entriesStart');
  protected readonly visible = computed(() =>
    this.searchPager.visibleEntries.map((result) => ({
      result,
      metaInfo: `${result.title} - #${result.verse}`,
      excerpt: ellipseText(result.text),
      viewed: this.viewed().has(key(result)),
    })),
  );
  private outdated = false;
  /** For the scroll thumb. */
  readonly position = { scrolled$: new Subject<void>() };
  private scrollElement!: HTMLElement;

  constructor() {
    this.searchPager.setMaxEntriesPerPage(100);
    merge(this.notes.notesUpdated$, this.notes.categoriesUpdated$, inject(UserContentService).userContentUpdated$)
      .pipe(takeUntilDestroyed())
      .subscribe(() => (this.outdated = true));
  }

  async ngOnInit(): Promise<void> {
    await this.search();
    this.scrollElement = await (this.content().nativeElement as HTMLIonContentElement).getScrollElement();
    this.scrollElement.addEventListener('scroll', () => this.position.scrolled$.next(), { passive: true });
    this.listingPosition.attach(this.scrollElement);
  }

  /** Notes can have changed, or be gone, since they were listed. */
  ionViewWillEnter(): void {
    if (this.outdated) void this.search();
  }

  protected async search(): Promise<void> {
    this.outdated = false;
    try {
      this.failed.set(false);
      const { categoryId = allNotes } = this.params;
      const categories = categoryId === allNotes ? [] : [categoryId];
      const { results } = await this.notes.searchFulltext(new Set(this.searchFlags), this.searchQueryText, categories);
      this.results.set(results);
    } catch (e) {
      this.logger.error(e);
      if (this.results()) await this.dialogs.failure();
      else this.failed.set(true);
    }
  }

  async goToNote(result: NoteSearchResult): Promise<void> {
    this.viewed.update((viewed) => new Set([...viewed, key(result)]));
    this.screen.save({ viewed: [...this.viewed()] });
    await this.screen.push('notes-edit', {
      noteId: result.id,
      noteTitle: result.title,
      categoryId: result.category,
      verseNumber: result.verse,
      searchQuery: this.searchQueryText,
      searchFlags: this.searchFlags,
    });
  }

  async togglePopover(event: Event): Promise<void> {
    const choice = await this.dialogs.popover<string>('notes-fulltext-more', event);
    if (choice === 'sorting') this.sortingSelect().open(event);
    if (choice === 'settings-textsettings') {
      await this.dialogs.popover(choice, event, { showAlignment: false, showThemes: false, showFont: false });
    }
  }

  protected sortingModeChanged(sortingMode: string): void {
    this.sortingMode.set(sortingMode);
    this.screen.save({ sortingMode });
    this.listingPosition.scrollToTop();
  }

  scroller(): HTMLElement {
    return this.scrollElement;
  }
}

const key = ({ id, verse }: NoteSearchResult) => `${id} ${verse}`;
