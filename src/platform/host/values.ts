import type { StoredKey } from '../stored-keys';
import { StoredValues } from '../values';
import type { HostConnection } from './connection';

/** Values that the host keeps in a file. They came with the page, and each change goes out at once. */
export class HostValues extends StoredValues {
  private readonly texts: Map<string, string>;
  private readonly saving = new Map<string, Promise<void>>();
  private readonly unsaved = new Set<string>();

  constructor(
    private readonly host: HostConnection,
    texts: Record<string, string> = {},
  ) {
    super();
    this.texts = new Map(Object.entries(texts));
    host.onBack(() => this.saveAgain());
    host.valueChanged = (key, value) => {
      // What this window is about to save is newer.
      if (this.saving.has(key) || this.unsaved.has(key)) return;
      if (value === null) this.texts.delete(key);
      else this.texts.set(key, value);
    };
  }

  keys(): StoredKey[] {
    return [...this.texts.keys()] as StoredKey[];
  }
  get(key: string): string | null {
    return this.texts.get(key) ?? null;
  }
  set(key: string, value: string): void {
    this.texts.set(key, value);
    this.save(key);
  }
  remove(key: string): void {
    this.texts.delete(key);
    this.save(key);
  }

  async saved(): Promise<void> {
    this.saveAgain();
    await Promise.all(this.saving.values());
  }

  private saveAgain(): void {
    for (const key of this.unsaved) this.save(key);
  }

  private save(key: string): void {
    this.unsaved.delete(key);
    const saving = this.host.socket().then(({ calls }) => calls.setValue(key, this.get(key)));
    this.saving.set(key, saving);
    const ended = (failure?: { sent?: boolean }) => {
      if (this.saving.get(key) !== saving) return;
      this.saving.delete(key);
      // Only the answer is missing. Another window may have changed the value since; the next socket brings it.
      if (!failure || failure.sent) return;
      this.unsaved.add(key);
      console.error(`"${key}" isn't saved yet`, failure);
    };
    saving.then(() => ended(), ended);
  }
}
