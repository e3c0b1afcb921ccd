/*
 * Hands log entries, the wish to stay awake and addresses to open to the process behind the
 * window. The methods return at once; the call follows when the socket is there. Failures
 * therefore end here: in the console, or for an address in the page's own way of opening it.
 */
import { DeviceLog, Power, SystemBrowser } from '../device';
import { PageBrowser } from '../web/system-browser';
import type { HostConnection } from './connection';
import { logEntry } from './log-entry';

export class HostLog extends DeviceLog {
  constructor(
    private readonly host: HostConnection,
    private readonly pageAddress: string,
  ) {
    super();
  }

  error(e: unknown): void {
    // The page's address holds the run's secret.
    const entry = logEntry(e).replaceAll(this.pageAddress, '');
    this.host
      .socket()
      .then(({ calls }) => calls.logError(entry))
      .catch((failure: unknown) => console.error(failure));
  }
}

export class HostPower extends Power {
  private on = false;

  constructor(private readonly host: HostConnection) {
    super();
    // A later socket knows nothing of the wish, so it is told again, but only when the wish is on.
    host.onBack(() => this.on && this.keepAwake(true));
  }

  keepAwake(on: boolean): void {
    // Kept before the call, so that a wish whose call fails on a lost socket is still repeated on
    // the next.
    this.on = on;
    this.host
      .socket()
      .then(({ calls }) => calls.keepAwake(on))
      .catch((failure: unknown) => console.error(failure));
  }
}

export class HostBrowser extends SystemBrowser {
  constructor(private readonly host: HostConnection) {
    super();
  }

  open(address: string): void {
    this.host
      .socket()
      .then(({ calls }) => calls.openAddress(address))
      // A system without a browser of its own still has the one that shows the app.
      .catch(() => new PageBrowser().open(address));
  }
}
