/*
 * Keeps stored texts in a map, so that code written against StoredValues runs in a test, which can
 * also look at the map directly.
 */
import type { StoredKey } from '../../src/platform/stored-keys';
import { StoredValues } from '../../src/platform/values';

/** Stored values of a test that has no browser and no host. */
export class MemoryValues extends StoredValues {
  readonly texts = new Map<string, string>();

  constructor(texts: Record<string, string> = {}) {
    super();
    this.texts = new Map(Object.entries(texts));
  }

  keys(): StoredKey[] {
    return [...this.texts.keys()] as StoredKey[];
  }
  get(key: string): string | null {
    // An empty text counts as stored and comes back as it is; null means that the key is missing.
    return this.texts.get(key) ?? null;
  }
  set(key: string, value: string): void {
    this.texts.set(key, value);
  }
  remove(key: string): void {
    this.texts.delete(key);
  }
  async saved(): Promise<void> {}
}
