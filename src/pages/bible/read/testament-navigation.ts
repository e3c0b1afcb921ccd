import { Component, computed, inject, input, type OnInit, output, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { CellGrid, plainCells } from '../../../components/cell-grid';
import { LoadingState } from '../../../components/loading-state';
import { Dialogs } from '../../../components/navigation/dialogs';
import { SafeHtmlPipe } from '../../../components/safe-html.pipe';
import type { BibleBook } from '../../../content/bible/bible-module';
import { BibleService } from '../../../content/bible/bible-service';
import { LoggerService } from '../../../services/logger';
import { bookCells } from '../bible-books';

/** A place that was picked; without a verse where the user doesn't choose those. The book's number is the module's own. */
export interface PickedPlace {
  book: number;
  title: string;
  chapter: number;
  verse?: number;
}

/** How far down the user is in a testament. */
type TestamentNavigationState =
  | { level: 'books' }
  | { level: 'chapters'; book: BibleBook; chapters: number[] }
  | { level: 'verses'; book: BibleBook; chapters: number[]; chapter: number; verses: number[] };

/** Leads from the books of a testament to the chapters of one, and on to their verses. */
@Component({
  selector: 'testament-navigation',
  imports: [CellGrid, IonIcon, LoadingState, SafeHtmlPipe],
  templateUrl: './testament-navigation.html',
  styleUrl: './testament-navigation.css',
})
export class TestamentNavigation implements OnInit {
  private readonly bibleService = inject(BibleService);
  private readonly dialogs = inject(Dialogs);
  private readonly logger = inject(LoggerService);

  readonly moduleId = input.required<number>();
  readonly books = input.required<readonly BibleBook[]>();
  /** Whether a chapter leads to its verses, or is itself what the user picks. */
  readonly verseSelection = input.required<boolean>();
  /** The place with which to begin, where this testament has it. */
  readonly start = input<{ bookNumber: number; chapterNumber: number }>();
  readonly picked = output<PickedPlace>();

  /** Absent while the first place is being read. */
  protected readonly state = signal<TestamentNavigationState | undefined>(undefined);
  protected readonly bookCells = computed(() => bookCells(this.books(), this.bibleService.titleShading));
  protected readonly plainCells = plainCells<number>;
  protected readonly title = computed(() => {
    const state = this.state();
    if (!state || state.level === 'books') return '';
    return state.level === 'verses' ? `${state.book.title} ${state.chapter}` : state.book.title;
  });
  /** The last tap decides what is shown. */
  private newest = 0;

  async ngOnInit(): Promise<void> {
    const { bookNumber, chapterNumber } = this.start() ?? {};
    const book = this.books().find(({ number }) => number === bookNumber);
    if (book) await this.open(book, this.verseSelection() ? chapterNumber : undefined);
    if (!this.state()) this.state.set({ level: 'books' });
  }

  protected openBook(number: number): void {
    void this.open(this.books().find((book) => book.number === number)!);
  }

  protected openChapter(chapter: number): void {
    const state = this.state();
    if (!state || state.level === 'books') return;
    const { book } = state;
    if (this.verseSelection()) void this.open(book, chapter);
    else this.picked.emit({ book: book.number, title: book.title, chapter });
  }

  protected openVerse(verse: number): void {
    const state = this.state();
    if (state?.level !== 'verses') return;
    this.picked.emit({ book: state.book.number, title: state.book.title, chapter: state.chapter, verse });
  }

  protected goBack(): void {
    this.newest++;
    this.state.update((state) =>
      state?.level === 'verses'
        ? { level: 'chapters', book: state.book, chapters: state.chapters }
        : { level: 'books' },
    );
  }

  /** Shows the chapters of a book, or the verses of one of them; when they can't be read all stays as it is. */
  private async open(book: BibleBook, chapter?: number): Promise<void> {
    const request = ++this.newest;
    try {
      const module = await this.bibleService.getModule(this.moduleId());
      const [chapters, verses] = await Promise.all([
        module.getChapters(book.number),
        chapter === undefined ? undefined : module.getVersesNumbers(book.number, chapter),
      ]);
      if (request !== this.newest) return;
      this.state.set(
        verses ? { level: 'verses', book, chapters, chapter: chapter!, verses } : { level: 'chapters', book, chapters },
      );
    } catch (e) {
      this.logger.error(e);
      if (request === this.newest) await this.dialogs.failure(e);
    }
  }
}
