import { inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent, Subject } from 'rxjs';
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
  /** For the scroll thumb. */
  readonly position = { scrolled$: new Subject<void>() };
  /** Only the lines on the screen are laid out. Each must have been once: so its height is known. */
  readonly long = signal(false);
  private lines = 0;
  private layouts = 0;

  constructor(private readonly editor: () => NoteEditor) {
    inject(SettingsService)
      .fontSize$.pipe(takeUntilDestroyed())
      .subscribe(() => {
        const share = this.share;
        this.layOut();
        // When the text has its new size.
        setTimeout(() => (this.share = share), 10);
      });
    fromEvent(window, 'resize')
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.layOut());
  }

  attach(element: HTMLElement): void {
    this.element = element;
    element.addEventListener('scroll', () => this.position.scrolled$.next(), { passive: true });
  }

  textChanged(): void {
    const { childCount } = this.editor().doc;
    if (childCount > this.lines + many.new) this.layOut();
    this.lines = childCount;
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
    return scrollHeight && scrollTop / scrollHeight;
  }
  set share(share: number) {
    if (this.element) this.element.scrollTop = share * this.element.scrollHeight;
  }

  /** To a part of the document of which nothing can be seen. */
  show(from: number, to: number): void {
    const { view } = this.editor();
    const seen = this.scroller().getBoundingClientRect();
    if (view.coordsAtPos(from).top > seen.bottom || view.coordsAtPos(to).bottom < seen.top) this.to(from);
  }

  /** The panel that comes below the text must not hide the words that it is for. */
  uncover(words: Range): void {
    const { top, bottom } = words.getBoundingClientRect();
    const seen = this.scroller().getBoundingClientRect();
    if (bottom > seen.bottom) this.scroller().scrollTop += Math.min(bottom - seen.bottom, Math.max(0, top - seen.top));
  }

  /** To a place in the document. */
  to(position: number): void {
    const show = () => {
      const { top } = this.editor().view.coordsAtPos(position);
      this.scroller().scrollTop += top - this.scroller().getBoundingClientRect().top - above;
    };
    show();
    // What was never on the screen has its true height only now.
    requestAnimationFrame(show);
  }
}
