import type { StoredKey } from '../platform/stored-keys';
import { Subject } from 'rxjs';
import type { StoredValues } from '../platform/values';

/** A display switch of the user's, kept as "1" or "0". */
export class StoredSwitch {
  private readonly changes = new Subject<boolean>();
  /** Each new value, never the present one. */
  readonly changes$ = this.changes.asObservable();

  constructor(
    private readonly values: StoredValues,
    private readonly storageKey: StoredKey,
    private readonly atFirst: boolean,
  ) {}

  get on(): boolean {
    const stored = this.values.get(this.storageKey);
    return stored ? stored === '1' : this.atFirst;
  }

  set on(value: boolean) {
    this.values.set(this.storageKey, value ? '1' : '0');
    this.changes.next(value);
  }
}
