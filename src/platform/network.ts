import type { Observable } from 'rxjs';

/** Nobody has answered: the other side may be away, or the way to it. */
export class NoAnswer extends TypeError {}

/** Whether the device has a network at all. */
export abstract class Network {
  abstract readonly online: boolean;
  /** Each change. */
  abstract readonly online$: Observable<boolean>;
}
