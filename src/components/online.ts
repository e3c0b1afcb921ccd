import { signal, type Signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent, merge } from 'rxjs';

/** Whether there is a network, for as long as the screen exists that asks. */
export function networkStatus(): Signal<boolean> {
  const online = signal(navigator.onLine);
  merge(fromEvent(window, 'online'), fromEvent(window, 'offline'))
    .pipe(takeUntilDestroyed())
    .subscribe(() => online.set(navigator.onLine));
  return online;
}
