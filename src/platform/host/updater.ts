import { Updater } from '../updater';
import type { HostConnection } from './connection';

export class HostUpdater extends Updater {
  constructor(private readonly host: HostConnection) {
    super();
  }

  async check(): Promise<string | undefined> {
    return (await (await this.host.socket()).calls.checkForUpdates()) ?? undefined;
  }
  async download(): Promise<void> {
    await (await this.host.socket()).calls.downloadUpdate();
  }
  /** The new version begins at once, and at the beginning, where it tells that it is there. */
  async install(): Promise<void> {
    await (await this.host.socket()).calls.installUpdate();
    history.replaceState(null, '', location.pathname);
    location.reload();
  }
  async installPackage(path: string): Promise<void> {
    await (await this.host.socket()).calls.installPackage(path);
  }
}
