import { Files, type DownloadProgress } from '../files';
import type { HostConnection } from './connection';
import { filesAddress } from './contract';

export class HostFiles extends Files {
  readonly available = true;

  constructor(
    private readonly host: HostConnection,
    private readonly pageAddress: string,
  ) {
    super();
  }

  async exists(path: string): Promise<boolean> {
    return (await this.host.socket()).calls.fileExists(path);
  }
  async remove(path: string): Promise<void> {
    await (await this.host.socket()).calls.removeFile(path);
  }
  async move(from: string, to: string): Promise<void> {
    await (await this.host.socket()).calls.moveFile(from, to);
  }
  async download(address: string, path: string, progress?: DownloadProgress): Promise<void> {
    await (await this.host.socket()).download(address, path, progress);
  }
  async isDatabase(path: string): Promise<boolean> {
    return (await this.host.socket()).calls.fileIsDatabase(path);
  }
  address(path: string): string {
    return new URL(filesAddress + path.split('/').map(encodeURIComponent).join('/'), this.pageAddress).href;
  }
}
