import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';

export interface MadeFiles {
  /** The main one first: it is put in place last. */
  files: string[];
  /** Raised when the program makes something else of the same inputs. */
  version: number;
  inputs: string[];
  write: (files: string[]) => void | Promise<void>;
}

/**
 * Makes files that don't exist yet or whose inputs have changed, and says whether it did. They are written beside their
 * places, so that whoever reads them never meets half of one, and neither does the next start after a kill.
 */
export async function makeFiles({ files, version, inputs, write }: MadeFiles): Promise<boolean> {
  const made = `${files[0]}.made`;
  const source = fingerprint(version, inputs);
  if (files.every((file) => existsSync(file)) && existsSync(made) && readFileSync(made, 'utf8') === source)
    return false;

  const folder = dirname(files[0]);
  mkdirSync(folder, { recursive: true });
  removeLeftovers(folder);
  const parts = files.map((file) => `${file}.${process.pid}.part`);
  try {
    await write(parts);
    for (const [index, part] of [...parts.entries()].reverse()) renameSync(part, files[index]);
    writeFileSync(made, source);
  } finally {
    for (const part of parts) rmSync(part, { force: true });
  }
  return true;
}

function fingerprint(version: number, inputs: string[]): string {
  const hash = createHash('sha256').update(String(version));
  for (const input of inputs) hash.update(readFileSync(input));
  return hash.digest('hex');
}

/** What programs that were killed have left behind; another one may be writing right now. */
function removeLeftovers(folder: string): void {
  for (const name of readdirSync(folder)) {
    const writer = /\.(\d+)\.part$/.exec(name)?.[1];
    if (writer && !isRunning(Number(writer))) rmSync(join(folder, name), { force: true });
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
