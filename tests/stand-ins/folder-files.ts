/*
 * Carries out the app's file operations in one folder through the host's own functions, reading
 * and writing directly. Paths go through `place` first, so callers keep using the app's relative
 * paths.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileExists, isDatabase, moveFile, removeFile } from '../../host/app-files';
import { downloadFileDesktop } from '../../host/download';
import { Files, type DownloadProgress } from '../../src/platform/files';

/** The app's files in a folder, with its databases beside the others, for tests without a page. */
export class FolderFiles extends Files {
  readonly available = true;

  constructor(private readonly folder: string) {
    super();
  }

  exists = (path: string) => fileExists(this.place(path));
  /**
   * Being async, it rejects for a missing file instead of throwing at the caller.
   */
  read = async (path: string) => new Blob([readFileSync(this.place(path))]);
  write = async (path: string, data: Blob) => writeFileSync(this.place(path), Buffer.from(await data.arrayBuffer()));
  remove = (path: string) => removeFile(this.place(path));
  move = (from: string, to: string) => moveFile(this.place(from), this.place(to));
  isDatabase = (path: string) => isDatabase(this.place(path));
  download = (address: string, path: string, progress?: DownloadProgress) =>
    downloadFileDesktop(address, this.place(path), progress);
  address = (path: string) => `file://${this.place(path)}`;

  /**
   * Drops a leading `databases/`, so `databases/songs.db` and `songs.db` are the same file here;
   * further down a path the word stays.
   */
  private place(path: string): string {
    return join(this.folder, path.replace(/^databases\//, ''));
  }
}
