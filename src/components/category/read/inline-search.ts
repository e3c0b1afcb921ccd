import {
  afterNextRender,
  afterRenderEffect,
  computed,
  inject,
  Injector,
  signal,
  type WritableSignal,
} from '@angular/core';
import type { Stretch } from '../../../services/mark-text';
import { findHits, hitPattern, searchWords } from '../../../services/search-text';
import { cleanMarkup } from '../../clean-markup';
import { verseOf, type ReadView, type VerseKey, type VerseRow } from './read-view';
import type { ReadingPosition } from './reading-position';
import { rangeOf } from './text-positions';

/** A hit in the open text; its characters are counted in the verse's text. */
interface Match extends Stretch {
  verse: VerseKey;
}

interface SearchedText extends ReadView {
  readonly verses: () => readonly VerseRow[];
  readonly position: ReadingPosition;
  readonly hits: WritableSignal<RegExp | undefined>;
  /** Marked again when the search ends. */
  readonly openingHits?: RegExp;
}

/** Every hit is marked; the one to which the reader was led also has this mark. */
const currentMark = 'current-hit';
/** Pixels above a hit, in which the line before it can be read. */
const above = 36;

/** Finds words in the open text, and leads from hit to hit. */
export class InlineSearch {
  private readonly injector = inject(Injector);
  /** The search bar is open. */
  readonly search = signal(false);
  readonly searchQueryText = signal('');
  private readonly pattern = computed(() => {
    const text = this.searchQueryText();
    return searchWords(text).join(' ').length > 2 ? hitPattern(text, new Set(['E', 'P'] as const)) : undefined;
  });
  private readonly searchResultVerses = computed<readonly Match[]>(() => {
    const pattern = this.pattern();
    if (!pattern) return [];
    const matches = (verse: VerseKey) => findHits(cleanMarkup(this.text.source(verse)), pattern);
    return this.text.verses().flatMap(({ key }) => matches(key).map((hit) => ({ ...hit, verse: key })));
  });
  private readonly chosen = signal<Match | undefined>(undefined);
  /** Position of the current hit; -1 when there is none, as after another text was opened. */
  private readonly current = computed(() => {
    const { verse, start } = this.chosen() ?? {};
    return this.searchResultVerses().findIndex((match) => match.verse === verse && match.start === start);
  });

  constructor(private readonly text: SearchedText) {
    afterRenderEffect(() => this.showCurrent(this.searchResultVerses()[this.current()]));
  }

  toggleSearch(): void {
    this.search.update((open) => !open);
    if (!this.search()) this.searchCurrentEntry('');
  }

  searchCurrentEntry(typed: string): void {
    this.searchQueryText.set(typed);
    this.text.hits.set(this.pattern() ?? this.text.openingHits);
    this.goTo(this.searchResultVerses()[0]);
  }

  previousSearchResult(): void {
    this.step(-1);
  }

  nextSearchResult(): void {
    this.step(1);
  }

  /** From the last hit on to the first one, and back. */
  private step(by: 1 | -1): void {
    const matches = this.searchResultVerses();
    const at = this.current();
    this.goTo(matches.at(at < 0 ? Math.min(by, 0) : (at + by) % matches.length));
  }

  private goTo(match: Match | undefined): void {
    this.chosen.set(match);
    if (!match) return;
    const line = { verse: String(match.verse), character: match.start, top: 0 };
    const show = () => this.text.position.hold(line, above);
    afterNextRender({ mixedReadWrite: show }, { injector: this.injector });
  }

  /** Beside the text's markup, which stays as it is. Older web views show only the common marks. */
  private showCurrent(match: Match | undefined): void {
    if (!('highlights' in CSS)) return;
    const text = match && this.text.texts().find((element) => verseOf(element) === String(match.verse));
    if (text) CSS.highlights.set(currentMark, new Highlight(rangeOf(text, match)));
    else CSS.highlights.delete(currentMark);
  }
}
