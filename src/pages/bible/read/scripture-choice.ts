import { Component, computed, inject, input, type OnInit, output, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { DialogHeader } from '../../../components/dialog-header';
import { LoadingState } from '../../../components/loading-state';
import { TextPipe } from '../../../components/text.pipe';
import type { BibleBook } from '../../../content/bible/bible-module';
import { BibleService } from '../../../content/bible/bible-service';
import { LoggerService } from '../../../services/logger';
import { testamentOf } from '../bible-books';
import { type PickedPlace, TestamentNavigation } from './testament-navigation';

type Section = 'old' | 'new' | 'translation';

/** Fills a dialog in which a place of the open Bible can be picked; what stands inside is its section of translations. */
@Component({
  selector: 'scripture-choice',
  imports: [
    DialogHeader,
    IonContent,
    IonLabel,
    IonSegment,
    IonSegmentButton,
    IonToolbar,
    LoadingState,
    TestamentNavigation,
    TextPipe,
  ],
  templateUrl: './scripture-choice.html',
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class ScriptureChoice implements OnInit {
  private readonly bibleService = inject(BibleService);
  private readonly logger = inject(LoggerService);

  /** The open one. */
  readonly place = input.required<{ moduleId: number; bookNumber: number; chapterNumber: number }>();
  /** Whether the choice goes on from a chapter to its verses. */
  readonly verseSelection = input.required<boolean>();
  /** Keys of the name and of the title of the section of translations. */
  readonly translationLabel = input.required<string>();
  readonly translationTitle = input.required<string>();
  readonly picked = output<PickedPlace>();

  protected readonly sections = computed(() => [
    { name: 'old', label: 'BIBLE_READ_MODULES_OT' },
    { name: 'new', label: 'BIBLE_READ_MODULES_NT' },
    { name: 'translation', label: this.translationLabel() },
  ]);
  private readonly allBooks = signal<readonly BibleBook[] | undefined>(undefined);
  private readonly chosenSection = signal<Section | undefined>(undefined);
  protected readonly sectionVisible = computed(() => {
    const books = this.allBooks();
    const open = books?.find(({ number }) => number === this.place().bookNumber);
    return this.chosenSection() ?? (open ? testamentOf(open) : books && 'old');
  });
  /** The open place, until the user looks elsewhere. */
  protected readonly start = computed(() => (this.chosenSection() ? undefined : this.place()));
  protected readonly books = computed(() =>
    this.allBooks()?.filter((book) => testamentOf(book) === this.sectionVisible()),
  );
  protected readonly failed = signal<unknown>(false);

  ngOnInit(): void {
    void this.loadBooks();
  }

  protected async loadBooks(): Promise<void> {
    try {
      this.failed.set(false);
      this.allBooks.set(await (await this.bibleService.getModule(this.place().moduleId)).getBooks());
    } catch (e) {
      this.logger.error(e);
      this.failed.set(e);
    }
  }

  protected sectionChanged(section: Section): void {
    this.chosenSection.set(section);
  }
}
