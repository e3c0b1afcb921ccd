import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';

export interface MadeFiles {
  /** The main one first: it is put in place last. */
  files: string[];
  /** Raised when the program makes something else of the same inputs. */
  version: number;
  inputs: string[];
  write: (files: string[]) => void | Promise<void>;
}

/** Makes files that don't exist yet or whose inputs have changed, and says whether it did. Somebody's own files stay. */
export async function makeFiles({ files, version, inputs, write }: MadeFiles): Promise<boolean> {
  const source = fingerprint(inputs, String(version));
  if (files.every((file) => existsSync(file)) && madeFrom(files) === source) return false;
  if (present(files).length && !areAsMade(files)) return false;
  await replaceFiles(files, write, source);
  return true;
}

/**
 * Writes files beside their places and then puts them there, the first one last, so that whoever reads them never meets
 * half of one. Files that are made here name their source: if a kill leaves some of them old and some new, the next
 * `makeFiles` makes them all again.
 */
export async function replaceFiles<T>(
  files: string[],
  write: (files: string[]) => T | Promise<T>,
  source?: string,
): Promise<T> {
  for (const file of files) {
    mkdirSync(dirname(file), { recursive: true });
    removeLeftovers(file);
  }
  const parts = files.map((file) => `${file}.${process.pid}.part`);
  try {
    const written = await write(parts);
    if (source) writeFileSync(noticeFile(files), unfinished);
    else rmSync(noticeFile(files), { force: true });
    for (const [index, part] of [...parts.entries()].reverse()) {
      for (const end of besideDatabase) rmSync(files[index] + end, { force: true });
      renameSync(part, files[index]);
    }
    if (source) writeFileSync(noticeFile(files), `${source} ${fingerprint(present(files))}`);
    return written;
  } finally {
    for (const part of parts) rmSync(part, { force: true });
  }
}

/** Lies beside the first file: fingerprints of what the files were made from, and of themselves. */
const noticeFile = ([first]: string[]): string => `${first}.made`;
const unfinished = 'unfinished';

const readNotice = (files: string[]): string[] =>
  existsSync(noticeFile(files)) ? readFileSync(noticeFile(files), 'utf8').split(' ') : [];

export const madeFrom = (files: string[]): string | undefined => readNotice(files)[0];

/** Whether the files were made here, and not changed or replaced by somebody since. */
export function areAsMade(files: string[]): boolean {
  const [source, result] = readNotice(files);
  const written = present(files.map((file) => `${file}-wal`));
  return source !== undefined && (result === undefined || result === fingerprint([...present(files), ...written]));
}

const present = (files: string[]): string[] => files.filter((file) => existsSync(file));

/** What SQLite keeps beside a file while programs use it. Beside a new one it would count as a part of that. */
const besideDatabase = ['-wal', '-shm', '-journal'];

function fingerprint(files: string[], start = ''): string {
  const hash = createHash('sha256').update(start);
  for (const file of files) hash.update(readFileSync(file));
  return hash.digest('hex');
}

/** Parts of this file that programs left behind which were killed; another one may be writing right now. */
function removeLeftovers(file: string): void {
  for (const name of readdirSync(dirname(file))) {
    const [end, writer] = /\.(\d+)\.part$/.exec(name) ?? [];
    if (name === basename(file) + end && !isRunning(Number(writer))) rmSync(join(dirname(file), name), { force: true });
  }
}

function isRunning(id: number): boolean {
  try {
    process.kill(id, 0);
    return true;
  } catch (e) {
    return (e as NodeJS.ErrnoException).code === 'EPERM';
  }
}
