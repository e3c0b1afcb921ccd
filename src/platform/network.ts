import type { Observable } from 'rxjs';

/** Whether the device has a network at all. */
export abstract class Network {
  abstract readonly online: boolean;
  /** Each change. */
  abstract readonly online$: Observable<boolean>;
}
