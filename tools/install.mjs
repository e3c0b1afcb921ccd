import { spawnSync } from 'node:child_process';
import { copyFileSync, existsSync, readFileSync, renameSync } from 'node:fs';
import { join } from 'node:path';
import { beside, giveUp, root, run } from './run.mjs';

/** The packages that the project names, for the Node.js and the processor that run it now. */
export async function dependencies() {
  if (isInstalled() && databaseLoads(root)) return;
  console.log('Installing what the app is built from (about a minute) ...');
  await beside(async (folder) => {
    for (const name of ['package.json', 'package-lock.json', '.npmrc'])
      if (existsSync(join(root, name))) copyFileSync(join(root, name), join(folder, name));
    if (!run('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'], { cwd: folder }))
      giveUp(
        'The packages could not be installed: check the network and the free space on the disk, then start again. What was installed before is still there.',
      );
    if (!databaseLoads(folder))
      giveUp(
        `The database module doesn't run with Node.js ${process.version} on this machine: install a Node.js version with long-term support, then start again.`,
      );
    const present = join(root, 'node_modules');
    if (existsSync(present)) renameSync(present, join(folder, 'old'));
    renameSync(join(folder, 'node_modules'), present);
  });
}

/** npm keeps a record of what it has installed. Packages for other systems are missing in it. */
function isInstalled() {
  const record = join(root, 'node_modules/.package-lock.json');
  if (!existsSync(record)) return false;
  const packages = (file) => Object.entries(JSON.parse(readFileSync(file, 'utf8')).packages).filter(([name]) => name);
  const present = new Map(packages(record));
  const named = packages(join(root, 'package-lock.json'));
  const isSame = ([name, { version, integrity, optional }]) => {
    const installed = present.get(name);
    return installed ? installed.version === version && installed.integrity === integrity : optional;
  };
  return named.every(isSame);
}

/** It is made of machine code, which fits one version of Node.js and one kind of processor. */
const databaseLoads = (folder) =>
  spawnSync(process.execPath, ['-e', "new (require('better-sqlite3'))(':memory:')"], { cwd: folder }).status === 0;

/** A browser for the tests; users of the apps need one too, but install it themselves. */
export function browserForTests() {
  const known = ['chromium', 'google-chrome', 'chromium-browser', 'google-chrome-stable'];
  const found = () => known.some((name) => spawnSync('which', [name]).status === 0);
  if (process.env.BROWSER_PATH || found()) return;
  console.log('Installing Chromium for the tests ...');
  const installed = apt('update') && apt('install', '-y', '--no-install-recommends', 'chromium', 'fonts-dejavu-core');
  if (!installed || !found())
    giveUp('The tests need Chromium: install it, or name a browser in BROWSER_PATH, then start again.');
}

const longestWait = 15 * 60; // seconds

/** Only one program at a time may use the machine's package manager, and new machines like to update themselves. */
function apt(...args) {
  const [command, ...before] = process.getuid?.() === 0 ? ['apt-get'] : ['sudo', '-n', 'apt-get'];
  for (let waited = 0; ; waited += 3) {
    const { status, stderr, error } = spawnSync(command, [...before, ...args], {
      env: { ...process.env, LC_ALL: 'C' },
      stdio: ['ignore', 'ignore', 'pipe'],
      encoding: 'utf8',
    });
    if (status === 0) return true;
    if (!stderr?.includes('Could not get lock') || waited >= longestWait) {
      console.error(error?.message ?? stderr);
      return false;
    }
    if (!waited) console.log('Another program uses the package manager. Waiting for it ...');
    spawnSync(process.execPath, ['-e', 'setTimeout(() => {}, 3000)']);
  }
}
