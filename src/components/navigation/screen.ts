import { signal } from '@angular/core';
import type { PageName, ScreenParams } from './pages';
import type { Stack } from './stack';

/** One open screen. Its page gets it with `inject(Screen)`. */
export class Screen {
  /** Counts the changes to `params`, for whoever shows them. */
  readonly saves = signal(0);

  constructor(
    readonly page: string,
    readonly params: ScreenParams,
    readonly stack: Stack,
  ) {}

  /** Opens a screen above this one. */
  push(page: PageName, params: ScreenParams = {}, animated = true): Promise<void> {
    return this.stack.push(page, params, animated);
  }

  /** Wherever it stands in its stack. */
  close(animated = true): Promise<void> {
    return this.stack.remove(this, animated);
  }

  /** Keeps the screen's state among its parameters, so that a restart finds it again. */
  save(changes: ScreenParams): void {
    Object.assign(this.params, changes);
    this.saves.update((count) => count + 1);
    this.stack.changed();
  }
}
