import type { Power } from '../platform/device';

/** Keeps the app from being suspended while anyone needs it: each holder holds and releases for itself. */
export class PowerControlService {
  private readonly holders = new Set<unknown>();

  constructor(private readonly power: Power) {}

  enable(holder: unknown): void {
    this.holders.add(holder);
    if (this.holders.size === 1) this.power.keepAwake(true);
  }

  disable(holder: unknown): void {
    if (this.holders.delete(holder) && !this.holders.size) this.power.keepAwake(false);
  }
}
