// What has to be in place before the app runs. Each step does only what has changed since it last ran.
import { spawn, spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const root = dirname(dirname(fileURLToPath(import.meta.url)));
const windows = process.platform === 'win32';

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

function filesBelow(path) {
  const full = join(root, path);
  if (!existsSync(full)) return [];
  if (statSync(full).isFile()) return [path];
  return readdirSync(full)
    .sort()
    .flatMap((name) => filesBelow(`${path}/${name}`));
}

function fingerprint(paths) {
  const hash = createHash('sha256');
  for (const file of paths.flatMap(filesBelow)) {
    if (!file.endsWith('.test.ts'))
      hash
        .update(file)
        .update('\0')
        .update(readFileSync(join(root, file)));
  }
  return hash.digest('hex').slice(0, 16);
}

/** Runs `work` unless it has already succeeded for the same inputs. */
async function whenChanged(stamp, inputs, work) {
  const file = join(root, stamp);
  const now = fingerprint(inputs);
  if (existsSync(file) && readFileSync(file, 'utf8') === now) return;
  rmSync(file, { force: true });
  await work(now);
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, now);
}

/** npm keeps its own record of what it has installed. */
export function dependencies() {
  const record = join(root, 'node_modules/.package-lock.json');
  const time = (file) => statSync(file).mtimeMs;
  if (existsSync(record) && time(record) >= time(join(root, 'package-lock.json'))) return;
  console.log('Installing what the app is built from (about a minute) ...');
  if (!run('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'])) {
    giveUp('The packages could not be installed: check the network and the free space on the disk, then start again.');
  }
}

const buildSettings = ['angular.json', 'tsconfig.json', 'package-lock.json', 'tools/finish-build.mjs'];
const appSources = ['src', 'tsconfig.app.json', 'library/cross-references.ts', ...buildSettings];

/** What the build takes in, but is made from packages. */
const madeAssets = () => {
  if (!runProgram('library/make-cross-references.ts'))
    giveUp('The cross references could not be made. The lines above say why.');
};

export const app = () => built('dist/app', appSources, []);
/** The app with the small screens of its own tests. */
export const journeysApp = () => built('dist/journeys', [...appSources, 'tests/pages'], ['--configuration=journeys']);
/** What the start of the app is measured against. */
export const barePage = () =>
  built('dist/bare-page', [...buildSettings, 'tools/bench/bare-page'], ['--configuration=bare-page']);

const built = (folder, inputs, options) =>
  whenChanged(`${folder}/.built`, inputs, async (release) => {
    console.log('Building the app ...');
    madeAssets();
    // Few files that are loaded together, instead of many small ones.
    const env = { ...process.env, NG_BUILD_OPTIMIZE_CHUNKS: '1' };
    const ng = ['node_modules/@angular/cli/bin/ng.js', 'build', 'app', ...options];
    const { status, stdout, stderr } = spawnSync(process.execPath, ng, { cwd: root, env, encoding: 'utf8' });
    if (status !== 0) giveUp(`${stdout}${stderr}\nThe app could not be built. The lines above say why.`);
    const { finishBuild } = await import('./finish-build.mjs');
    await finishBuild(join(root, folder, 'browser'), release);
  });

export const samples = () => {
  if (!runProgram('library/make-samples.ts')) giveUp('The sample modules could not be made. The lines above say why.');
};

/** A browser for the tests; users of the apps need one too, but install it themselves. */
export function browserForTests() {
  const known = ['chromium', 'google-chrome', 'chromium-browser', 'google-chrome-stable'];
  const found = () => known.some((name) => spawnSync('which', [name]).status === 0);
  if (process.env.BROWSER_PATH || found()) return;
  console.log('Installing Chromium for the tests ...');
  const asRoot = process.getuid?.() === 0 ? [] : ['sudo', '-n'];
  const apt = (...args) =>
    run([...asRoot, 'apt-get'][0], [...[...asRoot, 'apt-get'].slice(1), ...args], {
      stdio: ['ignore', 'ignore', 'inherit'],
    });
  const installed = apt('update') && apt('install', '-y', '--no-install-recommends', 'chromium', 'fonts-dejavu-core');
  if (!installed || !found()) {
    giveUp('The tests need Chromium: install it, or name a browser in BROWSER_PATH, then start again.');
  }
}
