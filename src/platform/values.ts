import type { StoredKey } from './stored-keys';

/** Small texts kept under a key: read at once, written behind. */
export abstract class StoredValues {
  abstract keys(): StoredKey[];
  abstract get(key: StoredKey): string | null;
  abstract set(key: StoredKey, value: string): void;
  abstract remove(key: StoredKey): void;
  /** Settles when all that was set before is safe from a reload or a closed window. */
  abstract saved(): Promise<void>;
}

/** A stored JSON value; one that is missing or unreadable is absent. */
export function readJson<T>(values: StoredValues, key: StoredKey): T | undefined {
  const text = values.get(key);
  if (text === null) return undefined;
  try {
    return (JSON.parse(text) as T) ?? undefined;
  } catch {
    console.warn(`The stored value "${key}" is unreadable and counts as absent`);
    return undefined;
  }
}
