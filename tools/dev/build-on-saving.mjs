import { spawn } from 'node:child_process';
import { cpSync, existsSync, readdirSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { nameBuild } from '../finish-build.mjs';
import { root } from '../run.mjs';

const folder = join(root, 'dist/dev');
const built = join(folder, 'built/browser');
const next = join(folder, 'next');
/** What the page is served from. */
export const pages = join(folder, 'browser');

/** In ms. A build that is still being written changes in between. */
const calm = 300;

/** Builds the app, quickly and not small, and again whenever a source is saved. Settles when the first build is there. */
export function buildOnSaving() {
  rmSync(folder, { recursive: true, force: true });
  const options = ['--watch', '--optimization=false', '--source-map', `--output-path=${join(folder, 'built')}`];
  const ng = spawn(process.execPath, [join(root, 'node_modules/@angular/cli/bin/ng.js'), 'build', 'app', ...options], {
    cwd: root,
    // Its list of files says nothing here, but what is wrong with a source does.
    stdio: ['ignore', 'ignore', 'inherit'],
  });
  process.on('exit', () => ng.kill());
  return new Promise((resolve) => {
    let last = '';
    let shown = '';
    setInterval(() => {
      const now = stateOf(built);
      if (now && now === last && now !== shown) {
        shown = now;
        void show().then(resolve);
      }
      last = now;
    }, calm);
  });
}

const stateOf = (place) =>
  existsSync(join(place, 'index.html'))
    ? readdirSync(place, { recursive: true })
        .map((name) => `${name} ${statSync(join(place, name), { throwIfNoEntry: false })?.mtimeMs}`)
        .join()
    : '';

async function show() {
  cpSync(built, next, { recursive: true });
  await nameBuild(next, 'dev');
  for (const name of ['reload.js', 'cache-worker.js']) cpSync(join(import.meta.dirname, name), join(next, name));
  const start = join(next, 'index.html');
  writeFileSync(
    start,
    readFileSync(start, 'utf8').replace('</head>', '<script src="reload.js" defer></script></head>'),
  );
  writeFileSync(join(next, 'build.txt'), String(Date.now()));
  rmSync(pages, { recursive: true, force: true });
  renameSync(next, pages);
}
