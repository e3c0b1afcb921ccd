import type { StoredKey } from '../platform/stored-keys';
import { BehaviorSubject } from 'rxjs';
import type { StoredValues } from '../platform/values';

/** A choice that outlives the run; its stream begins with the present value. */
export class StoredChoice<T> {
  private readonly subject: BehaviorSubject<T>;
  readonly changes$;

  constructor(
    private readonly values: StoredValues,
    private readonly key: StoredKey,
    initial: T,
    private readonly text: (value: T) => string,
  ) {
    this.subject = new BehaviorSubject(initial);
    this.changes$ = this.subject.asObservable();
  }

  get value(): T {
    return this.subject.value;
  }

  set value(value: T) {
    this.subject.next(value);
    this.values.set(this.key, this.text(value));
  }
}

export type SortingMode = 'dateAsc' | 'dateDesc';

export function storedSortingMode(values: StoredValues, key: StoredKey): StoredChoice<SortingMode> {
  return new StoredChoice(values, key, (values.get(key) || 'dateDesc') as SortingMode, (mode) => mode);
}

/** Whether the read screens show a kind of mark: they do until the user says otherwise. */
export function storedVisibility(values: StoredValues, key: StoredKey): StoredChoice<boolean> {
  if (values.get(key) === null) values.set(key, '1');
  return new StoredChoice(values, key, values.get(key) === '1', (visible) => (visible ? '1' : '0'));
}
