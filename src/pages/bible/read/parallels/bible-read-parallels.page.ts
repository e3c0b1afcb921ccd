import { Component, computed, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { BackButton } from '../../../../components/back-button';
import { ContentScreen } from '../../../../components/category/content-screen';
import { TextStyle } from '../../../../components/category/read/text-style';
import { LoadingState } from '../../../../components/loading-state';
import { SafeHtmlPipe } from '../../../../components/safe-html.pipe';
import { openTextSize } from '../../../../components/text-size';
import { ControlNamePipe, TextPipe } from '../../../../components/text.pipe';
import { WheelScrollTransformDirective } from '../../../../components/wheel-scroll-transform.directive';
import type { ParallelVerse, VersePosition } from '../../../../content/bible/bible-module';
import { BibleService } from '../../../../content/bible/bible-service';

interface Parallels {
  verseText: string;
  parallels: ParallelVerse[];
}

/** The passages to which a verse refers, as far as the open Bible has them. */
@Component({
  selector: 'page-bible-read-parallels',
  host: { class: 'ion-page' },
  imports: [
    BackButton,
    ControlNamePipe,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonTitle,
    IonToolbar,
    LoadingState,
    SafeHtmlPipe,
    TextPipe,
    WheelScrollTransformDirective,
  ],
  templateUrl: './bible-read-parallels.page.html',
  styleUrl: './bible-read-parallels.page.css',
})
export class BibleReadParallelsPage extends ContentScreen<Parallels> {
  private readonly bibleService = inject(BibleService);
  protected readonly verse = this.screen.params as VersePosition;
  protected readonly fontSize = new TextStyle().fontSize;

  protected readonly showFilters = signal(false);
  /** The titles of the books to which the list is narrowed; none for all. */
  protected readonly shownBooks = signal<ReadonlySet<string>>(new Set());
  protected readonly books = computed(() => {
    const parallels = this.content()?.parallels ?? [];
    return [...new Set(parallels.toSorted((a, b) => a.bookNumber - b.bookNumber).map(({ bookTitle }) => bookTitle))];
  });
  protected readonly filteredParallels = computed(() => {
    const shown = this.shownBooks();
    const parallels = this.content()?.parallels ?? [];
    return shown.size ? parallels.filter(({ bookTitle }) => shown.has(bookTitle)) : parallels;
  });

  constructor() {
    super(inject(BibleService));
  }

  protected async read(updated: boolean): Promise<Parallels> {
    const { bookNumber, chapterNumber, verseNumber } = this.verse;
    const [module, references] = await Promise.all([
      this.bibleService.getModule(this.activeModuleId),
      this.bibleService.loadTSKBase(),
    ]);
    const [verses, parallels] = await Promise.all([
      module.getVerses(this.verse),
      module.getVerseParallels(references, bookNumber, chapterNumber, verseNumber),
    ]);
    // Its books may have other names now.
    if (updated) this.shownBooks.set(new Set());
    return { verseText: verses.get(verseNumber) ?? '', parallels };
  }

  protected async togglePopover(event: Event): Promise<void> {
    const choice = await this.dialogs.popover<string>('bible-read-parallels-more', event);
    if (choice === 'filters') this.toggleFiltering();
    if (choice === 'settings-textsettings') openTextSize(this.dialogs, event);
  }

  protected toggleFiltering(): void {
    this.showFilters.update((shown) => !shown);
    this.shownBooks.set(new Set());
  }

  protected toggleFilter(book: string): void {
    const books = new Set(this.shownBooks());
    if (!books.delete(book)) books.add(book);
    this.shownBooks.set(books);
  }

  protected goToVerse({ bookNumber, bookTitle, chapterNumber, verseNumber }: ParallelVerse): void {
    const place = { bookNumber, bookTitle, chapterNumber, verseNumber: parseInt(String(verseNumber)) };
    void this.screen.push('bible-read', { moduleId: this.activeModuleId, ...place });
  }
}
