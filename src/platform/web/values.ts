import type { StoredKey } from '../stored-keys';
import { StoredValues } from '../values';

/** The browser's own key-value storage. Where the browser refuses it, values last as long as the page. */
export class BrowserValues extends StoredValues {
  private readonly refused = new Map<string, string | null>();
  private warned = false;

  keys(): StoredKey[] {
    const stored = this.tried(() => Object.keys(localStorage)) ?? [];
    return [...new Set([...stored, ...this.refused.keys()])] as StoredKey[];
  }

  get(key: string): string | null {
    const value = this.refused.get(key);
    if (value !== undefined) return value;
    return this.tried(() => localStorage.getItem(key)) ?? null;
  }

  set(key: string, value: string): void {
    this.refused.set(key, value);
    this.tried(() => {
      localStorage.setItem(key, value);
      this.refused.delete(key);
    });
  }

  remove(key: string): void {
    this.refused.set(key, null);
    this.tried(() => {
      localStorage.removeItem(key);
      this.refused.delete(key);
    });
  }

  async saved(): Promise<void> {}

  private tried<T>(work: () => T): T | undefined {
    try {
      return work();
    } catch (e) {
      if (!this.warned) console.warn('The browser refuses to store values; they last until the page is closed', e);
      this.warned = true;
      return undefined;
    }
  }
}
