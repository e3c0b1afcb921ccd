import type { Signal } from '@angular/core';
import type { Screen } from '../../navigation/screen';

/**
 * Keeps how far the listing was scrolled, and apart from it the filtered one: as a share of the height, which may be
 * another when the screen is shown again.
 */
export class ListingPlace {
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
    const { scroller } = this;
    const share: unknown = this.screen.params[this.name()];
    if (scroller) scroller.scrollTop = this.shown() && typeof share === 'number' ? share * scroller.scrollHeight : 0;
  }

  toTop(): void {
    this.keep(0);
    if (this.shown()) this.restore();
  }

  private keep(share: number): void {
    this.screen.save({ [this.name()]: share });
  }

  private name(): string {
    return this.filtered() ? 'searchScrollPosition' : 'scrollPosition';
  }
}
