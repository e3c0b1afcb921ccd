/** Bytes so far, the whole length when it is known, and the length of this piece. */
export type DownloadProgress = (received: number, total: number | undefined, piece: number) => void;

/** Ends the name of a file that is still arriving. The next start removes it, so no other program's file has this end. */
export const unfinished = '.reader-part';

/** For a file of one piece of work, which another window may do at the same moment. */
export const passingName = (name: string): string => name + Math.random().toString(36).slice(1) + unfinished;

/**
 * The app's own files. A path is relative to the app's data; database files lie where `Databases` opens them by name,
 * and are addressed as "databases/" and that name.
 */
export abstract class Files {
  /** False in the web edition, which keeps no files. */
  abstract readonly available: boolean;
  abstract exists(path: string): Promise<boolean>;
  abstract read(path: string): Promise<Blob>;
  /** Replaces an older file once all of the new one has arrived. */
  abstract write(path: string, data: Blob): Promise<void>;
  /** A file or a whole folder; one that is missing counts as removed. */
  abstract remove(path: string): Promise<void>;
  /** Puts `from` in the place of `to`, at once. */
  abstract move(from: string, to: string): Promise<void>;
  /** Only a complete answer with a 2xx status becomes a file; folders on the way are made. */
  abstract download(address: string, path: string, progress?: DownloadProgress): Promise<void>;
  /** Whether the file begins as an SQLite database. */
  abstract isDatabase(path: string): Promise<boolean>;
  /** Address under which the page can load or play the file. */
  abstract address(path: string): string;
}
