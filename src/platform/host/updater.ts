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
  /** The new version begins with the page's next start. */
  async install(): Promise<void> {
    await (await this.host.socket()).calls.installUpdate();
    location.reload();
  }
  async installPackage(path: string): Promise<void> {
    await (await this.host.socket()).calls.installPackage(path);
  }
}
