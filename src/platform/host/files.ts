/*
 * Reaches the app's files in two ways: contents travel by HTTP as blobs, while checks, moves,
 * removals and downloads are calls on the socket. Failures are translated on the way, so that
 * callers can tell a full disk and an unreachable server from the rest.
 */
import { Files, type DownloadProgress } from '../files';
import { NoAnswer } from '../network';
import type { HostConnection } from './connection';
import { diskFull, filesAddress } from './contract';

/** Codes of a name that can't be resolved, and of a connection that can't be made or ends midway. */
const noAnswer = /^(EAI_AGAIN|ECONN|EHOST|ENET|ENOTFOUND|ETIMEDOUT)/;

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
  async read(path: string): Promise<Blob> {
    const answer = await fetch(this.address(path));
    if (!answer.ok) throw new Error(`${path} can't be read: the host answered ${answer.status}`);
    return answer.blob();
  }
  async write(path: string, data: Blob): Promise<void> {
    const { ok, status } = await fetch(this.address(path), { method: 'PUT', body: data });
    if (ok) return;
    const failure = new Error(`${path} can't be written: the host answered ${status}`);
    // Status 507 becomes an error with the code ENOSPC; any other failed status gives an error
    // without a code.
    throw status === diskFull ? Object.assign(failure, { code: 'ENOSPC' }) : failure;
  }
  async remove(path: string): Promise<void> {
    await (await this.host.socket()).calls.removeFile(path);
  }
  async move(from: string, to: string): Promise<void> {
    await (await this.host.socket()).calls.moveFile(from, to);
  }
  async download(address: string, path: string, progress?: DownloadProgress): Promise<void> {
    const socket = await this.host.socket();
    try {
      await socket.download(address, path, progress);
    } catch (e) {
      // The code survives the socket because the error's own fields are sent along. ECONNRESET
      // matches by its beginning and becomes NoAnswer; ENOSPC, or an error without a code, is
      // thrown on unchanged.
      const { code = '', message } = e as Error & { code?: string };
      throw noAnswer.test(code) ? new NoAnswer(message, { cause: e }) : e;
    }
  }
  async isDatabase(path: string): Promise<boolean> {
    return (await this.host.socket()).calls.fileIsDatabase(path);
  }
  /**
   * Each part of the path is encoded by itself, so the slashes stay: 'songs/a #1.mp3' ends in
   * 'files/songs/a%20%231.mp3'. A bare # would cut the address off there.
   */
  address(path: string): string {
    return new URL(filesAddress + path.split('/').map(encodeURIComponent).join('/'), this.pageAddress).href;
  }
}
