import { defer, startWith, Subject } from 'rxjs';
import type { StoredKey } from '../platform/stored-keys';
import type { StoredValues } from '../platform/values';

/** A choice of the user's that outlives the run. It is read each time: other windows have the same one. */
export class StoredChoice<T extends string | boolean> {
  private readonly changes = new Subject<T>();
  /** Each new value, never the present one. */
  readonly changes$ = this.changes.asObservable();
  /** The present value and each new one. */
  readonly value$ = defer(() => this.changes.pipe(startWith(this.value)));

  constructor(
    private readonly values: StoredValues,
    private readonly key: StoredKey,
    private readonly atFirst: T,
  ) {}

  get value(): T {
    const stored = this.values.get(this.key);
    if (!stored) return this.atFirst;
    return (typeof this.atFirst === 'boolean' ? stored === '1' : stored) as T;
  }

  set value(value: T) {
    this.values.set(this.key, typeof value === 'boolean' ? (value ? '1' : '0') : value);
    this.changes.next(value);
  }
}
