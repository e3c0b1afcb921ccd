import type { IDBPIndex, IDBPTransaction } from 'idb';
import { categoryKeys, type CategoryKey } from '../../services/content-address';
import type { ObjectDatabase } from '../../services/storage/object-database';
import { localDateString } from '../../services/time';
import { DateCounts } from './date-counts';
import { endOfTime, hasDate, midnight } from './days';
import { eachRecord } from './object-stores';
import type { LatestUserContentEntry, UserContentListingEntry } from './records';

type Mode = 'readonly' | 'readwrite';
type Transaction<M extends Mode = 'readonly'> = IDBPTransaction<unknown, string[], M>;
type Index<M extends Mode> = IDBPIndex<unknown, any, any, any, M>;

/**
 * The live records of an object database in the order of their times; removed ones have the time 0. Dates are taken
 * from the times, never from the stored ones, so they always fit the time zone that the user is in.
 */
export abstract class TimedRecords {
  private readonly counts: DateCounts;

  constructor(
    protected readonly objects: ObjectDatabase,
    /** Whether one store holds all categories; else each has its own. */
    private readonly shared: boolean,
  ) {
    this.counts = new DateCounts(objects.name, this);
  }

  protected abstract entry(category: CategoryKey, record: any): LatestUserContentEntry;
  /** What stays of a record that is removed. */
  protected abstract removed(record: any): object;

  /** After every write from outside: the times of the records that came or went. Without them anything may have. */
  changed(category?: CategoryKey, times?: number[]): void {
    this.counts.change(
      category,
      times?.filter(hasDate).map((time) => localDateString(time)),
    );
  }

  /** Counts large stores ahead: with 100,000 records the first look at a list would wait half a second for it. */
  async prepare(): Promise<void> {
    for (const category of categoryKeys) {
      const large = await this.read([category], async (transaction) => {
        const cursor = await this.index(transaction, category).openKeyCursor(this.range(category));
        return cursor?.advance(5000);
      });
      if (large) await this.counts.of(new Set([category]));
    }
  }

  renewDates(): Promise<void> {
    return this.objects.write(this.stores(categoryKeys), async (transaction) => {
      for (const name of this.stores(categoryKeys)) {
        const store = transaction.objectStore(name);
        await eachRecord(store, (record) => {
          const date = hasDate(record.timestamp) ? localDateString(record.timestamp) : record.date;
          return date === record.date ? undefined : store.put({ ...record, date });
        });
      }
    });
  }

  categories(): Promise<Set<CategoryKey>> {
    return this.read(categoryKeys, async (transaction) => {
      const first = await Promise.all(
        categoryKeys.map((category) => this.index(transaction, category).getKey(this.range(category))),
      );
      return new Set(categoryKeys.filter((_, i) => first[i] !== undefined));
    });
  }

  countDates(categories: Set<CategoryKey>): Promise<Map<string, number>> {
    return this.counts.of(categories);
  }

  async listing(categories: Set<CategoryKey>, from: string, to: string): Promise<UserContentListingEntry[]> {
    const [start, end] = [midnight(from), midnight(to, 1)];
    if (!(start < end)) return [];
    return this.read(categories, async (transaction) => {
      const found = await Promise.all(
        [...categories].map(async (category) => {
          const records = await this.index(transaction, category).getAll(this.range(category, start, end));
          return records.map((record) => ({
            ...this.entry(category, record),
            ...(this.shared ? { id: record.id } : {}),
            date: localDateString(record.timestamp),
          }));
        }),
      );
      return found.flat();
    });
  }

  latest(): Promise<LatestUserContentEntry[]> {
    return this.read(categoryKeys, async (transaction) => {
      const found = await Promise.all(
        categoryKeys.map(async (category) => {
          const newest: LatestUserContentEntry[] = [];
          let cursor = await this.index(transaction, category).openCursor(this.range(category), 'prev');
          while (cursor && newest.push(this.entry(category, cursor.value)) < 3) cursor = await cursor.continue();
          return newest;
        }),
      );
      return found
        .flat()
        .sort((a, b) => b.timestamp - a.timestamp)
        .slice(0, 3);
    });
  }

  async removeAll(): Promise<void> {
    await this.removeBetween(categoryKeys, 0, endOfTime);
    this.counts.change();
  }

  async removeDate(categories: Set<CategoryKey>, date: string): Promise<void> {
    await this.removeBetween([...categories], midnight(date), midnight(date, 1));
    for (const category of categories) this.counts.change(category, [date]);
  }

  countDate(category: CategoryKey, date: string): Promise<number> {
    return this.read([category], (transaction) => this.countIn(transaction, category, date));
  }

  /** A month at a time, each in a transaction of its own, so that nobody has to wait. */
  async countAll(category: CategoryKey): Promise<Map<string, number>> {
    const counts = new Map<string, number>();
    for (let from = 0; ;) {
      const next = await this.read([category], async (transaction) => {
        const cursor = await this.index(transaction, category).openKeyCursor(this.range(category, from));
        if (!cursor) return undefined;
        const first = localDateString([cursor.key].flat().at(-1) as number);
        const dates = Array.from({ length: 31 }, (_, day) => localDateString(midnight(first, day)));
        const found = await Promise.all(dates.map((date) => this.countIn(transaction, category, date)));
        found.forEach((count, day) => count && counts.set(dates[day], count));
        return midnight(first, 31);
      });
      if (!next) return counts;
      from = next;
    }
  }

  protected read<T>(categories: Iterable<CategoryKey>, step: (transaction: Transaction) => Promise<T>): Promise<T> {
    return this.objects.read(this.stores(categories), step);
  }

  protected index<M extends Mode>(transaction: Transaction<M>, category: CategoryKey): Index<M> {
    return this.shared
      ? transaction.objectStore(this.objects.name).index('category, timestamp')
      : transaction.objectStore(category).index('timestamp');
  }

  /** From one second up to another, which is left out. */
  protected range(category: CategoryKey, from = 0, to = endOfTime): IDBKeyRange {
    const key = (seconds: number) => (this.shared ? [category, seconds] : seconds);
    return IDBKeyRange.bound(key(from), key(to), from === 0, true);
  }

  /**
   * Tells the times of what it removed. It goes a piece at a time, since a whole store can outgrow the memory; what is
   * removed leaves the range.
   */
  protected async removeRange(index: Index<'readwrite'>, range: IDBKeyRange): Promise<number[]> {
    const times: number[] = [];
    for (;;) {
      const records: any[] = await index.getAll(range, 200);
      if (!records.length) return times;
      await Promise.all(records.map((record) => index.objectStore.put(this.removed(record))));
      times.push(...records.map((record) => record.timestamp));
    }
  }

  private stores(categories: Iterable<CategoryKey>): string[] {
    return this.shared ? [this.objects.name] : [...categories];
  }

  private countIn(transaction: Transaction, category: CategoryKey, date: string): Promise<number> {
    return this.index(transaction, category).count(this.range(category, midnight(date), midnight(date, 1)));
  }

  private removeBetween(categories: readonly CategoryKey[], start: number, end: number): Promise<void> {
    return this.objects.write(this.stores(categories), async (transaction) => {
      for (const category of categories) {
        await this.removeRange(this.index(transaction, category), this.range(category, start, end));
      }
    });
  }
}
