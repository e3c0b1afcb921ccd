import { Component, DestroyRef, ElementRef, inject, input, type OnInit, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { Observable } from 'rxjs';

/** Pixels. */
const height = 50;
/** The buttons at the end of the text stay free. */
const below = 76;
/** Milliseconds for which it stays after the last scroll. */
const hideAfter = 3000;

/** A screen with a long text. */
interface ScrolledPage {
  scroller(): HTMLElement;
  position: { scrolled$: Observable<unknown> };
}

/** Shows on phones how far the reader is in a long text, and takes them to any place in it. */
@Component({
  selector: 'read-scroll-thumb',
  host: {
    'aria-hidden': 'true',
    '[class.scrolling]': 'scrolling()',
    '[style.top]': 'top()',
    '(touchmove)': 'scrollThumbTouchMove($event)',
  },
  template: '',
  styles: `
    :host {
      display: none;
      inset-inline-end: 0;
      width: 44px;
      height: ${height}px;
      touch-action: none;
    }
    :host(.scrolling) {
      display: block;
    }
    :host::after {
      content: '';
      position: absolute;
      inset: 0 0 0 auto;
      width: 14px;
      border-radius: 8px 0 0 8px;
      background: var(--accent);
      opacity: 0.55;
    }
  `,
})
export class ReadScrollThumb implements OnInit {
  readonly page = input.required<ScrolledPage>();
  protected readonly scrolling = signal(false);
  protected readonly top = signal('0');
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly destroyed = inject(DestroyRef);
  private hide?: ReturnType<typeof setTimeout>;

  ngOnInit(): void {
    this.page()
      .position.scrolled$.pipe(takeUntilDestroyed(this.destroyed))
      .subscribe(() => this.show());
    this.destroyed.onDestroy(() => clearTimeout(this.hide));
  }

  protected scrollThumbTouchMove({ touches }: TouchEvent): void {
    const track = this.host.parentElement!.getBoundingClientRect();
    const share = (touches[0].clientY - track.top - height / 2) / (track.height - height - below);
    const { scrollHeight, clientHeight } = this.page().scroller();
    this.page().scroller().scrollTop = share * (scrollHeight - clientHeight);
  }

  private show(): void {
    const { scrollTop, scrollHeight, clientHeight } = this.page().scroller();
    const share = Math.min(1, Math.max(0, scrollTop / (scrollHeight - clientHeight || 1)));
    this.top.set(`calc((100% - ${height + below}px) * ${share})`);
    // Where all of the text is on the screen there is nothing to scroll.
    this.scrolling.set(scrollHeight > clientHeight);
    clearTimeout(this.hide);
    this.hide = setTimeout(() => this.scrolling.set(false), hideAfter);
  }
}
