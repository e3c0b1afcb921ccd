/*
 * Keeps the chosen values of each filter row and derives from them, together with the hits, which
 * chips are on and which hits pass. A tap and a switch of the settings to single mode both end in
 * the same private step, which stores the new values before it calls `changed`. Instances must be
 * created in an injection context, because the fields and the constructor inject and tie
 * themselves to its destruction.
 */
import { computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { SettingsService } from '../../../services/settings';
import { type HitFilter, passing, withToggled } from './hit-filters';

/** What the reader has chosen among the chips, which are made of the hits. */
export class ChosenFilters<Hit> {
  private readonly settings = inject(SettingsService);
  private readonly mode = toSignal(this.settings.fulltextSearchFilterMode$, {
    initialValue: this.settings.getConfigs().fulltextSearchFilterMode,
  });
  /** The values of each filter, by its name. */
  readonly chosen = signal<Record<string, readonly string[]>>({});
  readonly rows = computed(() =>
    this.filters.map((filter) => {
      const chips = filter.chips(this.hits());
      // A chosen value whose chip the present hits don't yield is not on and so narrows nothing,
      // yet it stays in `chosen` until its row is changed.
      const on = chips.filter(({ value }) => this.chosen()[filter.name]?.includes(value)).map(({ value }) => value);
      return { filter, chips, on };
    }),
  );

  constructor(
    private readonly filters: readonly HitFilter<Hit>[],
    private readonly hits: () => readonly Hit[],
    private readonly changed: () => void,
    before: Record<string, readonly string[]> = {},
  ) {
    this.chosen.set(before);
    this.settings.fulltextSearchFilterMode$.pipe(takeUntilDestroyed()).subscribe((mode) => {
      // Several can be on from multi mode or from `before`; with Exodus and Job on, only Exodus,
      // the first in chip order, stays.
      const several = mode === 'single' ? this.rows().filter(({ on }) => on.length > 1) : [];
      const firsts = several.map(({ filter, on }) => [filter.name, on.slice(0, 1)]);
      if (firsts.length) this.change(Object.fromEntries(firsts));
    });
  }

  /** Without a value all of the row's chips go off. */
  toggle(name: string, value?: string): void {
    const { chips, on } = this.rows().find(({ filter }) => filter.name === name)!;
    this.change({ [name]: value === undefined ? [] : withToggled(on, value, chips, this.mode()) });
  }

  passing(): readonly Hit[] {
    return passing(this.hits(), this.filters, this.rows().map(({ on }) => on)); // prettier-ignore
  }

  private change(values: Record<string, readonly string[]>): void {
    // Rows that aren't named in `values` keep their choice.
    this.chosen.update((chosen) => ({ ...chosen, ...values }));
    this.changed();
  }
}
