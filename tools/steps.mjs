// What has to be in place before the app runs, beside its packages. Each step does only what has changed since it last ran.
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import {
  existsSync,
  lstatSync,
  readdirSync,
  readFileSync,
  realpathSync,
  renameSync,
  rmSync,
  statSync,
  symlinkSync,
  utimesSync,
} from 'node:fs';
import { join } from 'node:path';
import { compressTexts, nameBuild } from './finish-build.mjs';
import { beside, giveUp, ifAllowed, root, runProgram, windows } from './run.mjs';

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

const buildSettings = ['angular.json', 'tsconfig.json', 'package-lock.json', 'tools/finish-build.mjs'];
const appSources = ['src', 'tsconfig.app.json', 'library/cross-references.ts', ...buildSettings];

/** What the build takes in, but is made from packages. */
export const madeAssets = () => {
  if (!runProgram('library/make-cross-references.ts'))
    giveUp('The cross references could not be made. The lines above say why.');
};

export const app = () => built('app', appSources);
/** The app with the small screens of its own tests. */
export const journeysApp = () => built('journeys', [...appSources, 'tests/pages']);
/** What the start of the app is measured against. */
export const barePage = () => built('bare-page', [...buildSettings, 'tools/bench/bare-page']);

/** Builds of one kind that stay, the present one among them: an open window goes on with the one that it began with. */
const kept = 3;

/** Each build has a folder named by what it was made of, and "dist/app" is a link to the present one. */
async function built(name, inputs) {
  const release = fingerprint(inputs);
  const folder = `${name}-${release}`;
  const place = join(root, 'dist', folder);
  if (!existsSync(place)) {
    console.log('Building the app ...');
    madeAssets();
    await beside(async (unfinished) => {
      // Few files that are loaded together, instead of many small ones.
      const env = { ...process.env, NG_BUILD_OPTIMIZE_CHUNKS: '1' };
      const ng = ['node_modules/@angular/cli/bin/ng.js', 'build', 'app', `--output-path=${unfinished}`];
      if (name !== 'app') ng.push(`--configuration=${name}`);
      const { status, stdout, stderr } = spawnSync(process.execPath, ng, { cwd: root, env, encoding: 'utf8' });
      if (status !== 0) giveUp(`${stdout}${stderr}\nThe app could not be built. The lines above say why.`);
      await nameBuild(join(unfinished, 'browser'), release);
      await compressTexts(join(unfinished, 'browser'));
      // Somebody else may have built the same meanwhile, or saved a source.
      if (!existsSync(place) && fingerprint(inputs) === release) renameSync(unfinished, place);
    });
    if (!existsSync(place)) return built(name, inputs);
  }
  const present = join(root, 'dist', name);
  // Nothing is written when nothing is new: whoever starts the app may not be the one who has built it.
  if (existsSync(present) && realpathSync(present) === realpathSync(place)) return;
  ifAllowed(() => utimesSync(place, new Date(), new Date()));
  link(present, folder);
  removeOld(name, folder);
}

function link(place, folder) {
  const next = `${place}.${process.pid}`;
  symlinkSync(folder, next, 'junction');
  // Elsewhere a link takes the place of another one at once.
  if (windows || !lstatSync(place, { throwIfNoEntry: false })?.isSymbolicLink())
    rmSync(place, { recursive: true, force: true });
  renameSync(next, place);
}

function removeOld(name, present) {
  const builds = readdirSync(join(root, 'dist'))
    .filter((folder) => folder.startsWith(`${name}-`) && /^[0-9a-f]{16}$/.test(folder.slice(name.length + 1)))
    .filter((folder) => folder !== present)
    .map((folder) => join(root, 'dist', folder))
    .sort((a, b) => statSync(b).mtimeMs - statSync(a).mtimeMs);
  for (const old of builds.slice(kept - 1)) ifAllowed(() => rmSync(old, { recursive: true, force: true }));
}

export const samples = () => {
  if (!runProgram('library/make-samples.ts')) giveUp('The sample modules could not be made. The lines above say why.');
};
