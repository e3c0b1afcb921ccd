import type { DeviceLog } from '../platform/device';

export class LoggerService {
  constructor(private readonly log: DeviceLog) {}

  /** Every unexpected failure that something catches ends here. Never fails back to its caller. */
  error(e: unknown): void {
    try {
      this.log.error(e);
    } catch (failure) {
      console.error(failure);
    }
  }
}
