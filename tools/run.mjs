import { spawn, spawnSync } from 'node:child_process';
import { mkdirSync, readdirSync, rmSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const root = dirname(dirname(fileURLToPath(import.meta.url)));
export const windows = process.platform === 'win32';

/** Ends the program with one line that says what to do. */
export function giveUp(line) {
  console.error(`\n${line}`);
  process.exit(1);
}

export function run(command, args, options = {}) {
  const { status, error } = spawnSync(command, args, { cwd: root, stdio: 'inherit', shell: windows, ...options });
  if (error) console.error(error.message);
  return status === 0;
}

/** A program of the project itself, in TypeScript. */
export const startProgram = (file, args = [], options = {}) =>
  spawn(process.execPath, ['--import', 'tsx', file, ...args], { cwd: root, stdio: 'inherit', ...options });
export const runProgram = (file, args = []) =>
  run(process.execPath, ['--import', 'tsx', file, ...args], { shell: false });

/** What another user has made here may be theirs to change. Then it stays as it is. */
export function ifAllowed(change) {
  try {
    change();
  } catch (e) {
    if (!['EACCES', 'EPERM'].includes(e.code)) throw e;
    console.warn(e.message);
  }
}

/**
 * Hands over an empty folder on the project's own disk. What becomes whole there is moved to its place, so that a failure
 * or a kill leaves what was there before.
 */
export async function beside(work) {
  const made = join(root, 'dist');
  mkdirSync(made, { recursive: true });
  for (const name of readdirSync(made)) {
    const [, owner] = /^unfinished-(\d+)$/.exec(name) ?? [];
    if (owner && !isRunning(Number(owner))) ifAllowed(() => rmSync(join(made, name), { recursive: true, force: true }));
  }
  const folder = join(made, `unfinished-${process.pid}`);
  const remove = () => rmSync(folder, { recursive: true, force: true });
  remove();
  mkdirSync(folder);
  process.once('exit', remove);
  await work(folder);
  remove();
}

function isRunning(id) {
  try {
    process.kill(id, 0);
    return true;
  } catch (e) {
    return e.code === 'EPERM';
  }
}
