import { inject, type Signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { Network } from '../platform/network';

/** Whether there is a network. Called while a screen is being made. */
export function networkStatus(): Signal<boolean> {
  const network = inject(Network);
  return toSignal(network.online$, { initialValue: network.online });
}
