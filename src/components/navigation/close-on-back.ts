import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { BackButtonEvent } from '@ionic/core';
import { fromEvent } from 'rxjs';

/**
 * The device's Back closes what a screen has opened in itself before it leaves the screen: gives what does so, if anything.
 * Of several offers the one with the highest priority counts.
 */
export function closeOnBack(open: () => (() => void) | undefined, priority = 0): void {
  fromEvent<BackButtonEvent>(document, 'ionBackButton')
    .pipe(takeUntilDestroyed())
    .subscribe(({ detail }) => {
      const close = open();
      if (close) detail.register(priority, close);
    });
}
