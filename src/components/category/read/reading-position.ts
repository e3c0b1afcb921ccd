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

/** Pixels of a line that bars may cover: its letters are free. */
const overlap = 1;

/** Holds the line that the reader reads where it is, whatever happens to the shape of the text. */
export class ReadingPosition {
  /** The reader scrolls; the app's own scrolling isn't told. */
  readonly scrolled$ = new Subject<void>();
  /** The reader has scrolled and come to rest. */
  readonly rested$ = new Subject<void>();
  private held?: LinePosition;
  /** Pixels from the top of the view where the line belongs, and from the bars, which may still grow, at the least. */
  private wanted = { top: 0, belowBars: -overlap };
  /** How far down in its verse the line stood, when another text is about to take the verse's place. */
  private share?: number;
  /** Goes to a place in a text that isn't on the screen yet. */
  private arrival?: () => void;
  /** Where the text was scrolled to when last seen: by this class itself is no scroll of the reader's. */
  private last = 0;
  private rest?: ReturnType<typeof setTimeout>;

  constructor(
    private readonly view: Pick<ReadView, 'texts' | 'scroller' | 'top' | 'coveredTop'>,
    /** Names a text for as long as it may be held. */
    private readonly nameOf: (text: Element) => string = verseOf,
  ) {}

  /** The observer runs before the browser paints, so the text never jumps. */
  watch(list: HTMLElement): () => void {
    const scroller = this.view.scroller();
    const fieldInUse = () => list.querySelector('[contenteditable]:focus');
    /** A field from which the reader has scrolled away. */
    let left: Element | null = null;
    const scrolled = () => {
      const { last } = this;
      const { scrollTop, scrollHeight, clientHeight } = scroller;
      this.last = scrollTop;
      // Nor is it his where the text has become too short to be scrolled so far, as on a phone that is turned.
      if (Math.abs(scrollTop - last) < 1 || last > scrollHeight - clientHeight + 1) return;
      const field = fieldInUse();
      left = field && isOutOfSight(field) ? field : null;
      // The bars come and go with it, and with them the line at the top.
      this.scrolled$.next();
      if (!this.view.texts().length) return;
      this.holdTopLine();
      clearTimeout(this.rest);
      this.rest = setTimeout(() => this.rested$.next(), restAfter);
    };
    const shape = new ResizeObserver(() => {
      this.restore();
      // The text above a field, and the keyboard that comes with it, must not push it out of sight.
      const field = fieldInUse();
      if (!field || field === left) return;
      const { scrollTop } = scroller;
      field.scrollIntoView({ block: 'nearest' });
      if (scroller.scrollTop !== scrollTop) this.moveOn(0);
    });
    shape.observe(list);
    // Its padding changes with the bars.
    shape.observe(scroller, { box: 'border-box' });
    scroller.addEventListener('scroll', scrolled, { passive: true });
    return () => {
      clearTimeout(this.rest);
      shape.disconnect();
      scroller.removeEventListener('scroll', scrolled);
    };
  }

  /** Whether the reader is where the text was opened. */
  get arrived(): boolean {
    return !this.arrival;
  }

  get line(): LinePosition | undefined {
    return this.held;
  }

  /** Takes a step to a place in a new text as soon as that is on the screen: before, neither lines nor bars have a height. */
  arrive(step: () => void): void {
    this.held = undefined;
    this.arrival = step;
    this.restore();
  }

  /** Puts a line where it stood, but always below the bars. */
  hold(line: LinePosition, belowBars = -overlap): void {
    this.held = line;
    this.share = undefined;
    this.wanted = { top: line.top, belowBars };
    this.restore();
  }

  /** Once the text or the bars have another shape: puts the line that is held back where it belongs. */
  restore(): void {
    const scroller = this.view.scroller();
    if (!scroller.clientHeight) return;
    const arrival = this.arrival;
    this.arrival = undefined;
    if (arrival) return arrival();
    const text = this.held && this.textOf(this.held.verse);
    if (!text) return;
    const { verse, character } = this.held!;
    this.held = {
      verse,
      character: this.share === undefined ? character : Math.floor(this.share * text.textContent.length),
      top: Math.max(this.wanted.top, this.view.coveredTop() + this.wanted.belowBars),
    };
    this.share = undefined;
    const moved = lineTop(text, this.held.character) - this.view.top() - this.held.top;
    if (Math.abs(moved) >= 1) this.scrollTo(scroller.scrollTop + moved);
  }

  /** In a text that is being written the held line can be gone for good. */
  textChanged(): void {
    if (this.held && !this.textOf(this.held.verse)) this.holdTopLine();
  }

  /** Another translation of the text is about to take its place. */
  keepShare(): void {
    const text = this.held && this.textOf(this.held.verse);
    if (text) this.share ??= this.held!.character / text.textContent.length;
  }

  /** Puts a verse below the bars, or what a search has found far down in it; nothing when it isn't there. */
  showVerse(key: VerseKey): HTMLElement | undefined {
    const text = this.textOf(String(key));
    const verse = text?.closest<HTMLElement>('[data-verse]') ?? undefined;
    if (!text || !verse) return undefined;
    const above = lineTop(text, 0) - verse.getBoundingClientRect().top;
    this.hold({ verse: String(key), character: 0, top: 0 }, 5 + above);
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
    this.holdTopLine();
  }

  private holdTopLine(): void {
    this.held = this.topLine();
    this.share = undefined;
    this.wanted = { top: this.held?.top ?? 0, belowBars: -overlap };
  }

  /** The first line that no bar covers. */
  private topLine(): LinePosition | undefined {
    const top = this.view.top();
    const edge = top + this.view.coveredTop();
    const texts = this.view.texts();
    const isFree = (text: HTMLElement, character: number) => lineTop(text, character) >= edge - overlap;
    // By their boxes first: the lines of a long note are laid out only when somebody asks for them.
    const seen = texts.slice(firstThat(texts.length - 1, (i) => texts[i].getBoundingClientRect().bottom > edge));
    const text = seen.find((text) => isFree(text, text.textContent.length - 1)) ?? seen.at(-1);
    if (!text || this.view.scroller().scrollTop <= 0) return undefined;
    const character = firstThat(text.textContent.length - 1, (i) => isFree(text, i));
    return { verse: this.nameOf(text), character, top: lineTop(text, character) - top };
  }

  private scrollTo(top: number): void {
    const scroller = this.view.scroller();
    scroller.scrollTop = top;
    // The browser may have stopped at the end of the text.
    this.last = scroller.scrollTop;
  }

  private textOf(verse: string): HTMLElement | undefined {
    return this.view.texts().find((text) => this.nameOf(text) === verse);
  }
}

function isOutOfSight(element: Element): boolean {
  const { top, bottom } = element.getBoundingClientRect();
  return bottom < 0 || top > innerHeight;
}
