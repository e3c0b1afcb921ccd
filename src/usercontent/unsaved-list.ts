import type { StoredKey } from '../platform/stored-keys';
import { readJson, type StoredValues } from '../platform/values';
import { userContentId } from './user-content-id';

export const isSame =
  (one?: object) =>
  (other: object): boolean =>
    JSON.stringify(one) === JSON.stringify(other);

/**
 * What closed windows have left among the stored values, for the next one to store. Each item has a value of its own: two
 * windows can be closed at once, and neither knows yet what the other one has kept. Earlier versions had all items in one
 * value.
 */
export class UnsavedList<Item> {
  constructor(
    private readonly values: StoredValues,
    private readonly key: 'unsavedNotes' | 'unsavedTitles' | 'unsavedMarks',
  ) {}

  read(): Item[] {
    return this.keys().flatMap((key) => this.items(key));
  }

  /** A full browser refuses a new value, and leaves the one that stands in its place. */
  replace(isGone: (item: Item) => boolean, ...added: Item[]): void {
    for (const key of this.keys()) {
      const items = this.items(key);
      const left = items.filter((item) => !isGone(item));
      if (left.length < items.length) this.write(key, [...left, ...added.splice(0)]);
    }
    if (added.length) this.write(`${this.key}-${userContentId()}`, added);
  }

  private keys(): StoredKey[] {
    return this.values.keys().filter((key) => key.startsWith(this.key));
  }

  private items(key: StoredKey): Item[] {
    return readJson<Item[]>(this.values, key) ?? [];
  }

  private write(key: StoredKey, items: Item[]): void {
    if (items.length) this.values.set(key, JSON.stringify(items));
    else this.values.remove(key);
  }
}
