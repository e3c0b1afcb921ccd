import { DestroyRef, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent, merge, Subject } from 'rxjs';
import { ReadingPosition } from '../../../components/category/read/reading-position';
import { whenQuiet } from '../../../components/navigation/when-quiet';
import { SettingsService } from '../../../services/settings';
import type { NoteEditor } from './document/note-editor';

/** Pixels above a heading, quotation or hit to which the reader is led. */
const above = 5;
/** Lines in a long note, and so many that come at once. */
const many = { long: 500, new: 50 };

/** Where the open note is scrolled to. The stored place is a fraction of the height. */
export class NoteScroll {
  private element?: HTMLElement;
  /** Scrolled to another share of its height, by the reader or by the app. */
  readonly moved$ = new Subject<number>();
  private lastShare = 0;
  /** By the lines themselves, so others can write above. */
  private readonly names = new WeakMap<Element, string>();
  private named = 0;
  readonly position = new ReadingPosition(
    {
      texts: () => Array.from(this.editor().view.dom.children) as HTMLElement[],
      scroller: () => this.scroller(),
      top: () => this.scroller().getBoundingClientRect().top,
      coveredTop: () => 0,
    },
    (line) => {
      if (!this.names.has(line)) this.names.set(line, String(++this.named));
      return this.names.get(line)!;
    },
  );
  private stopWatching?: () => void;
  /** Only the lines on the screen are laid out. Each must have been once: so its height is known. */
  readonly long = signal(false);
  private lines = 0;
  private height = 0;
  private layouts = 0;

  constructor(private readonly editor: () => NoteEditor) {
    merge(inject(SettingsService).fontSize$, fromEvent(window, 'resize'))
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.layOut());
    inject(DestroyRef).onDestroy(() => this.stopWatching?.());
  }

  attach(element: HTMLElement): void {
    this.element = element;
    element.addEventListener('scroll', () => this.moved$.next(this.share), { passive: true });
    const stopHolding = this.position.watch(this.editor().view.dom);
    const lower = new ResizeObserver(() => this.keepCaret());
    lower.observe(element);
    this.stopWatching = () => {
      stopHolding();
      lower.disconnect();
    };
  }

  textChanged(): void {
    const { childCount } = this.editor().doc;
    if (childCount > this.lines + many.new) this.layOut();
    this.lines = childCount;
    this.position.textChanged();
  }

  /** Whoever writes still sees the caret in a window that has become lower: turned, or with the keyboard. */
  private keepCaret(): void {
    const { clientHeight } = this.scroller();
    if (!clientHeight) return;
    const before = this.height;
    this.height = clientHeight;
    const { view } = this.editor();
    if (!view.hasFocus()) return;
    const caret = view.coordsAtPos(view.state.selection.head);
    const top = caret.top - this.scroller().getBoundingClientRect().top;
    if (top > 0 && top < before) this.uncover(caret);
  }

  /** Gives all lines the height that they have now. */
  layOut(): void {
    const layout = ++this.layouts;
    this.long.set(false);
    void whenQuiet().then(() => {
      if (layout === this.layouts && this.element?.offsetHeight) this.long.set(this.lines > many.long);
    });
  }

  scroller(): HTMLElement {
    return this.element!;
  }

  get share(): number {
    const { scrollTop = 0, scrollHeight = 0 } = this.element ?? {};
    // While the note isn't on the screen nothing can be measured.
    if (scrollHeight) this.lastShare = scrollTop / scrollHeight;
    return this.lastShare;
  }
  set share(share: number) {
    const { scrollTop, scrollHeight } = this.scroller();
    this.position.moveOn(share * scrollHeight - scrollTop);
  }

  /** To a part of the document of which nothing can be seen. */
  show(from: number, to: number): void {
    const { view } = this.editor();
    const seen = this.scroller().getBoundingClientRect();
    if (view.coordsAtPos(from).top > seen.bottom || view.coordsAtPos(to).bottom < seen.top) this.to(from);
  }

  /** Neither a panel below the text nor a lower window may hide the words that the reader works on. */
  uncover({ top, bottom }: { top: number; bottom: number }): void {
    const seen = this.scroller().getBoundingClientRect();
    if (bottom > seen.bottom) this.position.moveOn(Math.min(bottom - seen.bottom, Math.max(0, top - seen.top)));
  }

  /** To a place in the document. */
  to(position: number): void {
    const { top } = this.editor().view.coordsAtPos(position);
    this.position.moveOn(top - this.scroller().getBoundingClientRect().top - above);
  }
}
