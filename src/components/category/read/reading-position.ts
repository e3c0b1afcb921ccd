import { Subject } from 'rxjs';
import { verseOf, type ReadView, type VerseKey } from './read-view';
import { firstThat, lineTop } from './text-positions';

/** A line of the text, and where it stands on the screen. */
export interface LinePosition {
  verse: string;
  /** The first character of the line in the verse's text. */
  character: number;
  /** Pixels from the top of the view. */
  top: number;
}

/** Milliseconds without a scroll after which the user has come to rest. */
const restAfter = 150;

/** Holds the line that the reader reads where it is, whatever happens to the shape of the text. */
export class ReadingPosition {
  /** The reader scrolls; the app's own scrolling isn't told. */
  readonly scrolled$ = new Subject<void>();
  /** The reader has scrolled and come to rest. */
  readonly rested$ = new Subject<void>();
  private held?: LinePosition;
  /** Where this class itself has scrolled to: that is no scroll of the reader's. */
  private own = -1;
  private rest?: ReturnType<typeof setTimeout>;
  private readonly shape = new ResizeObserver(() => this.reshaped());

  constructor(private readonly view: Pick<ReadView, 'texts' | 'scroller' | 'top' | 'coveredTop'>) {}

  /** The observer runs before the browser paints, so the text never jumps. */
  watch(list: HTMLElement): () => void {
    const scroller = this.view.scroller();
    const scrolled = () => {
      if (Math.abs(scroller.scrollTop - this.own) < 1) return;
      this.own = -1;
      // The bars come and go with it, and with them the line at the top.
      this.scrolled$.next();
      if (!this.view.texts().length) return;
      this.held = this.topLine();
      clearTimeout(this.rest);
      this.rest = setTimeout(() => this.rested$.next(), restAfter);
    };
    this.shape.observe(list);
    this.shape.observe(scroller);
    scroller.addEventListener('scroll', scrolled, { passive: true });
    return () => {
      clearTimeout(this.rest);
      this.shape.disconnect();
      scroller.removeEventListener('scroll', scrolled);
    };
  }

  get line(): LinePosition | undefined {
    return this.held;
  }

  /** Puts a line where it stood. */
  hold(line: LinePosition): void {
    this.held = line;
    this.restore();
  }

  /** Once the text has another shape: puts the line that is held back where it stood. */
  restore(): void {
    const text = this.held && this.textOf(this.held.verse);
    if (!text) return;
    const scroller = this.view.scroller();
    const now = lineTop(text, this.held!.character) - this.view.top();
    if (Math.abs(now - this.held!.top) >= 1) this.scrollTo(scroller.scrollTop + now - this.held!.top);
  }

  /** From now on holds the verse instead of its line: another translation is about to take its place. */
  keepVerse(): void {
    const text = this.held && this.textOf(this.held.verse);
    if (!text) return;
    const top = lineTop(text, 0) - this.view.top();
    this.held = { verse: this.held!.verse, character: 0, top };
  }

  /** Puts a verse below the bars, or what a search has found far down in it; nothing when it isn't there. */
  showVerse(key: VerseKey): HTMLElement | undefined {
    const text = this.textOf(String(key));
    const verse = text?.closest<HTMLElement>('[data-verse]') ?? undefined;
    if (!text || !verse) return undefined;
    const above = lineTop(text, 0) - verse.getBoundingClientRect().top;
    this.hold({ verse: String(key), character: 0, top: this.view.coveredTop() + 5 + above });
    const hit = text.querySelector('hl-s');
    const below = hit ? hit.getBoundingClientRect().top - lineTop(text, 0) : 0;
    if (below > innerHeight / 2) this.moveOn(below);
    return verse;
  }

  showTop(): void {
    this.held = undefined;
    this.scrollTo(0);
  }

  /** Scrolls by so many pixels. */
  moveOn(pixels: number): void {
    this.scrollTo(this.view.scroller().scrollTop + pixels);
    this.held = this.topLine();
  }

  /** The first line that no bar covers. */
  private topLine(): LinePosition | undefined {
    const top = this.view.top();
    const edge = top + this.view.coveredTop();
    const texts = this.view.texts();
    const isFree = (text: HTMLElement, character: number) => lineTop(text, character) >= edge - 1;
    const text = texts[firstThat(texts.length - 1, (i) => isFree(texts[i], texts[i].textContent.length - 1))];
    if (!text || this.view.scroller().scrollTop <= 0) return undefined;
    const character = firstThat(text.textContent.length - 1, (i) => isFree(text, i));
    return { verse: verseOf(text), character, top: lineTop(text, character) - top };
  }

  private scrollTo(top: number): void {
    const scroller = this.view.scroller();
    scroller.scrollTop = top;
    // The browser may have stopped at the end of the text.
    this.own = scroller.scrollTop;
  }

  private reshaped(): void {
    this.restore();
    // The keyboard that comes with a field must not cover it.
    const field = document.activeElement;
    if (field?.matches('[contenteditable]') && this.view.scroller().contains(field.closest('article'))) {
      field.scrollIntoView({ block: 'nearest' });
    }
  }

  private textOf(verse: string): HTMLElement | undefined {
    return this.view.texts().find((text) => verseOf(text) === verse);
  }
}
