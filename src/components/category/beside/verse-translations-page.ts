import { computed, Directive, signal } from '@angular/core';
import type { CategoryService } from '../../../content/category-service';
import { InTurn } from '../../../services/in-turn';
import type { PageName, ScreenParams } from '../../navigation/pages';
import { openTextSize } from '../../text-size';
import { ContentScreen } from '../content-screen';
import { TextStyle } from '../read/text-style';

/** A verse as one module, or one language of its book, has it. Its texts may hold markup. */
export interface VerseTranslationRow {
  /** The module's id or the language's code. */
  id: number | string;
  language: string;
  title: string;
  /** Where the verse stands there, when the title doesn't say it. */
  reference?: string;
  text: string;
  /** What the read page gets when this row is tapped. */
  params: ScreenParams;
}

/** One verse with all its translations. */
export interface TranslatedVerse<Place> {
  place: Place;
  /** May hold markup. */
  title: string;
  translations: VerseTranslationRow[];
  /** Titles of modules whose files are damaged. */
  unreadable?: string[];
  previous?: Place;
  next?: Place;
}

/**
 * One verse in all its translations or languages, with steps to its neighbours. A category supplies `readVerse` and the
 * place with which the screen opens; after a restart it opens there again.
 */
@Directive()
export abstract class VerseTranslationsPage<Place> extends ContentScreen<TranslatedVerse<Place>> {
  protected abstract readonly start: Place;
  protected abstract readVerse(place: Place): Promise<TranslatedVerse<Place>>;
  /** A tap on the title, where that leads to a choice. */
  openNavigationModal?(): Promise<void>;

  readonly fontSize = new TextStyle().fontSize;
  /** The ids of the translations to show, in their order; without it all are shown. */
  protected readonly translationsVisible = signal<readonly number[] | undefined>(undefined);
  readonly translations = computed(() => {
    const all = this.content()?.translations ?? [];
    return this.translationsVisible()?.flatMap((id) => all.filter((row) => row.id === id)) ?? all;
  });
  private readonly turning = new InTurn();

  constructor(protected readonly service: CategoryService) {
    super(service);
  }

  protected read(): Promise<TranslatedVerse<Place>> {
    return this.readVerse(this.content()?.place ?? this.start);
  }

  /** Shows another verse in this screen. */
  switchContent(place: Place): Promise<void> {
    return this.show(() => this.readVerse(place));
  }

  goToPreviousVerse(): void {
    this.turn('previous');
  }

  goToNextVerse(): void {
    this.turn('next');
  }

  goToVerse({ params }: VerseTranslationRow): void {
    void this.screen.push(`${this.service.category}-read` satisfies PageName, params);
  }

  toggleTextSettings(event: Event): void {
    openTextSize(this.dialogs, event);
  }

  /** Two quick taps lead two verses on: the second waits for the first. */
  private turn(to: 'previous' | 'next'): void {
    void this.turning.run(async () => {
      const place = this.content()?.[to];
      if (place) await this.switchContent(place);
    });
  }
}
