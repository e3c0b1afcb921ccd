import type { CategoryKey } from '../../services/content-address';
import { OtherWindows } from '../../services/other-windows';

interface Countable {
  countAll(category: CategoryKey): Promise<Map<string, number>>;
  countDate(category: CategoryKey, date: string): Promise<number>;
}

/**
 * How many records each date has. An object database counts by walking (half a second for 100,000 records), so this is
 * done once; afterwards only the dates that changed are counted again, whichever tab changed them.
 */
export class DateCounts {
  private readonly counted = new Map<CategoryKey, Promise<Map<string, number>>>();
  private readonly changes = new Map<CategoryKey, Set<string>>();
  private readonly tabs: OtherWindows<[category?: CategoryKey, dates?: string[]]>;
  private timeZone?: string;

  constructor(
    name: string,
    private readonly records: Countable,
  ) {
    this.tabs = new OtherWindows(`${name} dates`, ([category, dates]) => this.note(category, dates));
  }

  /** Without dates the whole category is counted anew, without a category everything. */
  change(category?: CategoryKey, dates?: string[]): void {
    this.note(category, dates);
    this.tabs.tell([category, dates]);
  }

  async of(categories: Set<CategoryKey>): Promise<Map<string, number>> {
    this.followTimeZone();
    const sum = new Map<string, number>();
    for (const counts of await Promise.all([...categories].map((category) => this.current(category)))) {
      for (const [date, count] of counts) sum.set(date, (sum.get(date) ?? 0) + count);
    }
    return sum;
  }

  /** The changed dates too are those of the time zone in which they were noted. */
  private followTimeZone(): void {
    const { timeZone } = Intl.DateTimeFormat().resolvedOptions();
    if (timeZone !== this.timeZone) this.counted.clear();
    this.timeZone = timeZone;
  }

  private note(category?: CategoryKey, dates?: string[]): void {
    this.followTimeZone();
    if (!category) this.counted.clear();
    else if (!dates) this.counted.delete(category);
    else this.changes.set(category, new Set([...(this.changes.get(category) ?? []), ...dates]));
  }

  private current(category: CategoryKey): Promise<Map<string, number>> {
    const known = this.counted.get(category);
    const changed = [...(this.changes.get(category) ?? [])];
    this.changes.delete(category);
    if (known && !changed.length) return known;
    const counting = known
      ? known.then((counts) => this.recount(category, counts, changed))
      : this.records.countAll(category);
    this.counted.set(category, counting);
    counting.catch(() => this.counted.delete(category));
    return counting;
  }

  private async recount(category: CategoryKey, counts: Map<string, number>, dates: string[]) {
    const found = await Promise.all(dates.map((date) => this.records.countDate(category, date)));
    found.forEach((count, i) => (count ? counts.set(dates[i], count) : counts.delete(dates[i])));
    return counts;
  }
}
