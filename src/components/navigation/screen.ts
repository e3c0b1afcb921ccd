import { signal } from '@angular/core';
import type { PageName, ScreenParams } from './pages';
import type { Stack } from './stack';

/** One open screen. Its page gets it with `inject(Screen)`. */
export class Screen {
  /** Counts the changes to `params`, for whoever shows them. */
  readonly saves = signal(0);
  /** Its page, once it is drawn. */
  element?: HTMLElement;
  private newest = 0;
  private opening = false;

  constructor(
    readonly page: string,
    readonly params: ScreenParams,
    readonly stack: Stack,
  ) {}

  /** Opens a screen above this one. Of several taps one counts, and none when the user has gone on elsewhere meanwhile. */
  push(page: PageName, params: ScreenParams = {}, animated = true): Promise<void> {
    const request = ++this.newest;
    this.opening = true;
    const wanted = () => {
      if (request !== this.newest) return false;
      this.opening = false;
      return this.stack.isInFront(this);
    };
    return this.stack.push(page, params, animated, wanted).finally(() => {
      if (request === this.newest) this.opening = false;
    });
  }

  /** Gives up a screen that was asked for here and is still on its way. False when there is none. */
  cancelOpening(): boolean {
    if (!this.opening) return false;
    this.newest++;
    this.opening = false;
    return true;
  }

  /** Wherever it stands in its stack. */
  close(animated = true): Promise<void> {
    return this.stack.remove(this, animated);
  }

  /** Keeps the screen's state among its parameters, so that a restart finds it again. */
  save(changes: ScreenParams): void {
    this.replace({ ...this.params, ...changes });
  }

  /** As `save`, in place of all that was kept before. What is undefined isn't kept. */
  replace(params: ScreenParams): void {
    for (const name of Object.keys(this.params)) delete this.params[name];
    const kept = Object.entries(params).filter(([, value]) => value !== undefined);
    Object.assign(this.params, Object.fromEntries(kept));
    this.saves.update((count) => count + 1);
    this.stack.changed();
  }
}
