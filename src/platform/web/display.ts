import { Display } from '../device';

export class PageDisplay extends Display {
  private immersiveWanted = false;
  private readonly holders = new Set<unknown>();
  private lock: Promise<WakeLockSentinel | undefined> = Promise.resolve(undefined);

  constructor() {
    super();
    // The browser ends the lock whenever the page is hidden.
    document.addEventListener('visibilitychange', () => this.updateLock());
  }

  immersive(on: boolean): void {
    this.immersiveWanted = on;
    if (on) this.enterFullScreen();
    else if (document.fullscreenElement) document.exitFullscreen().catch((e: unknown) => console.warn(e));
  }

  keepOn(holder: unknown, on: boolean): void {
    if (on) this.holders.add(holder);
    else this.holders.delete(holder);
    this.updateLock();
  }

  private readonly enterFullScreen = (): void => {
    if (!this.immersiveWanted || document.fullscreenElement) return;
    // The browser refuses without a tap just before; the next one will do.
    document.documentElement
      .requestFullscreen()
      .catch(() => document.addEventListener('click', this.enterFullScreen, { once: true }));
  };

  private updateLock(): void {
    this.lock = this.lock
      .then(async (lock) => {
        if (this.holders.size && !document.hidden && 'wakeLock' in navigator) {
          return lock && !lock.released ? lock : await navigator.wakeLock.request('screen');
        }
        await lock?.release();
        return undefined;
      })
      .catch((e: unknown) => {
        console.warn(e);
        return undefined;
      });
  }
}
