import type { Signal } from '@angular/core';
import type { Screen } from '../../navigation/screen';
import type { ScrollArea } from '../pager';

/**
 * Keeps how far the listing was scrolled, and apart from it the filtered one: as a share of the height, which may be
 * another when the screen is shown again.
 */
export class ListingPosition implements ScrollArea {
  private scroller?: HTMLElement;

  constructor(
    private readonly screen: Screen,
    /** Other sections scroll in the same place. */
    private readonly shown: Signal<boolean>,
    private readonly filtered: Signal<boolean>,
  ) {}

  attach(scroller: HTMLElement): void {
    this.scroller = scroller;
    this.restore();
  }

  save(): void {
    const { scrollTop = 0, scrollHeight = 0 } = this.scroller ?? {};
    if (scrollHeight && this.shown()) this.keep(scrollTop / scrollHeight);
  }

  restore(): void {
    const share: unknown = this.screen.params[this.name()];
    if (this.shown()) this.scrollTo(typeof share === 'number' ? share : 0);
  }

  /** Other sections begin at their top. */
  sectionChanged(): void {
    if (this.shown()) this.restore();
    else this.scrollTo(0);
  }

  scrollToTop(): void {
    this.keep(0);
    this.restore();
  }

  scrollToBottom(): void {
    this.keep(1);
    this.restore();
  }

  private scrollTo(share: number): void {
    if (this.scroller) this.scroller.scrollTop = share * this.scroller.scrollHeight;
  }

  private keep(share: number): void {
    this.screen.save({ [this.name()]: share });
  }

  private name(): string {
    return this.filtered() ? 'searchScrollPosition' : 'scrollPosition';
  }
}
