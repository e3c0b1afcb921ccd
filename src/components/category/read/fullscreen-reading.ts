import { inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { SettingsService } from '../../../services/settings';

/** Pixels. */
const enterFrom = 150;
const slack = 20;
const nearEnd = 250;
/** Milliseconds. */
const doubleTap = 500;

/** Takes the bars away while the reader scrolls down, and brings them back on the way up and at the end. */
export class FullscreenReading {
  private readonly settings = inject(SettingsService);
  readonly mode = toSignal(this.settings.fullscreenMode$, {
    initialValue: this.settings.getConfigs().fullscreenMode,
  });
  readonly fullscreen = signal(false);
  /** The furthest place since the reader last changed direction. */
  private extreme = 0;
  private tappedAt = -doubleTap;

  follow({ scrollTop, clientHeight, scrollHeight }: HTMLElement): void {
    const full = this.fullscreen();
    // Bringing the bars back must not take them away again.
    const atEnd = scrollHeight - clientHeight - scrollTop < nearEnd + (full ? 0 : 70);
    if (full) this.extreme = Math.max(this.extreme, scrollTop);
    // On the way back from the end they stay.
    else this.extreme = atEnd ? scrollTop : Math.min(this.extreme, scrollTop);
    const turned = full ? scrollTop < this.extreme - slack : scrollTop > this.extreme + slack;
    const now = this.mode() && !atEnd && (full ? !turned && scrollTop > 0 : turned && scrollTop > enterFrom);
    if (now === full) return;
    this.fullscreen.set(now);
    this.extreme = scrollTop;
  }

  /** As the reader left it: a line that the bars would cover now was read without them. */
  enter(): void {
    if (this.mode()) this.fullscreen.set(true);
  }

  /** Two quick taps take the bars away or bring them back, where something else than text is shown. */
  toggleFullscreen({ timeStamp }: Event): void {
    const second = timeStamp - this.tappedAt < doubleTap;
    this.tappedAt = second ? -doubleTap : timeStamp;
    if (second) this.fullscreen.update((full) => !full);
  }

  /** Whatever the reader scrolls. */
  enableFullscreen(): void {
    this.fullscreen.set(true);
  }

  leave(): void {
    this.fullscreen.set(false);
  }

  toggleMode(): void {
    this.settings.saveChanges({ fullscreenMode: !this.mode() });
    this.leave();
  }
}
