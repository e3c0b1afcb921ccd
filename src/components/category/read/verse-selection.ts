import { computed, signal } from '@angular/core';
import type { ReadView, VerseKey } from './read-view';

/** The verses that the user has tapped. */
export class VerseSelection {
  private readonly keys = signal<ReadonlySet<VerseKey>>(new Set());
  /** In reading order, whatever the order of the taps. */
  readonly versesSelected = computed(() => {
    const keys = this.keys();
    return keys.size ? [...(this.view.unit()?.verses.keys() ?? [])].filter((key) => keys.has(key)) : [];
  });

  constructor(private readonly view: ReadView) {}

  has(key: VerseKey): boolean {
    return this.keys().has(key);
  }

  toggle(key: VerseKey): void {
    this.keys.update((before) => {
      const keys = new Set(before);
      if (!keys.delete(key)) keys.add(key);
      return keys;
    });
  }

  select(keys: Iterable<VerseKey>): void {
    this.keys.set(new Set(keys));
  }

  /** Every verse from the first to the last of those selected. */
  selectBetween(): void {
    const selected = this.versesSelected();
    const all = [...(this.view.unit()?.verses.keys() ?? [])];
    if (selected.length) this.select(all.slice(all.indexOf(selected[0]), all.indexOf(selected.at(-1)!) + 1));
  }

  clear(): void {
    if (this.keys().size) this.keys.set(new Set());
  }
}
