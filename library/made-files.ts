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

/** Makes files that don't exist yet or whose inputs have changed, and says whether it did. */
export async function makeFiles({ files, version, inputs, write }: MadeFiles): Promise<boolean> {
  const source = fingerprint(version, inputs);
  const made = madeFrom(files);
  if (files.every((file) => existsSync(file)) && existsSync(made) && readFileSync(made, 'utf8') === source)
    return false;
  await replaceFiles(files, write);
  writeFileSync(made, source);
  return true;
}

/**
 * Writes files beside their places and then puts them there, the first one last, so that whoever reads them never meets
 * half of one. If a kill leaves some of them old and some new, the next `makeFiles` makes them all again.
 */
export async function replaceFiles<T>(files: string[], write: (files: string[]) => T | Promise<T>): Promise<T> {
  for (const file of files) {
    mkdirSync(dirname(file), { recursive: true });
    removeLeftovers(file);
  }
  const parts = files.map((file) => `${file}.${process.pid}.part`);
  try {
    const written = await write(parts);
    const made = madeFrom(files);
    const source = existsSync(made) ? readFileSync(made) : undefined;
    rmSync(made, { force: true });
    for (const [index, part] of [...parts.entries()].reverse()) renameSync(part, files[index]);
    if (source) writeFileSync(made, source);
    return written;
  } finally {
    for (const part of parts) rmSync(part, { force: true });
  }
}

/** Tells what the files were made from. */
const madeFrom = ([first]: string[]): string => `${first}.made`;

function fingerprint(version: number, inputs: string[]): string {
  const hash = createHash('sha256').update(String(version));
  for (const input of inputs) hash.update(readFileSync(input));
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
