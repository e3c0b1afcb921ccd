import { renameSync } from 'node:fs';
import { access, mkdir, open, rm } from 'node:fs/promises';
import { dirname } from 'node:path';
import { onceFree } from './once-free';

export async function fileExists(file: string): Promise<boolean> {
  try {
    await access(file);
    return true;
  } catch {
    return false;
  }
}

/** A file or a whole folder; one that is missing counts as removed. */
export async function removeFile(file: string): Promise<void> {
  await onceFree(() => rm(file, { recursive: true, force: true }));
}

/** Puts `from` in the place of `to`, at once. `free` closes them where they are open. */
export async function moveFile(from: string, to: string, free = () => {}): Promise<void> {
  await mkdir(dirname(to), { recursive: true });
  await onceFree(() => {
    free();
    renameSync(from, to);
  });
}

export async function isDatabase(file: string): Promise<boolean> {
  const signature = 'SQLite format 3\0';
  const handle = await open(file);
  try {
    const { buffer } = await handle.read(Buffer.alloc(signature.length), 0, signature.length, 0);
    return buffer.toString('latin1') === signature;
  } finally {
    await handle.close();
  }
}
