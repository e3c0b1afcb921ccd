// npm start | npm run desktop | npm run phone | npm run build | npm run dev [-- desktop | phone]
import { existsSync } from 'node:fs';
import { constants } from 'node:os';
import { resolve } from 'node:path';
import { parseArgs } from 'node:util';
import { dependencies } from './install.mjs';
import { giveUp, root, startProgram } from './run.mjs';
import { app, madeAssets, samples } from './steps.mjs';

const options = process.argv.slice(2);
const isDev = options[0] === 'dev' && options.shift() !== undefined;
const setting = isDev && !['web', 'desktop', 'phone'].includes(options[0]) ? 'web' : options.shift();

// Before minutes go into installing and building.
const given = { data: { type: 'string' }, online: { type: 'string' } };
const { data, online } = parseArgs({ args: options, options: given, strict: false }).values;
if (setting === 'web' && data && !existsSync(resolve(root, data)))
  giveUp(`There is no folder ${resolve(root, data)}. Name another one with "--data".`);

try {
  await dependencies();
  if (isDev) await develop();
  else await app();
  samples();
} catch (e) {
  giveUp(
    ['EACCES', 'EROFS', 'EPERM', 'ENOSPC'].includes(e.code)
      ? `Nothing can be written here (${e.message}): free some space or move the project to a folder of yours, then start again.`
      : String(e.stack),
  );
}

if (setting === 'web') {
  endWith(startProgram('library/main.ts', ['--port', process.env.PORT ?? '8100', ...options]));
} else if (setting !== 'build') {
  const port = online ? undefined : await ownPort();
  if (port) {
    await startLibrary(port);
    options.unshift('--online', port);
  }
  endWith(startProgram('host/main.ts', [setting === 'phone' ? 'android' : setting, ...options]));
}

/** The program serves what is built on saving. */
async function develop() {
  madeAssets();
  const { buildOnSaving, pages } = await import('./dev/build-on-saving.mjs');
  console.log('Building the app, and again whenever a file is saved ...');
  await buildOnSaving();
  options.unshift('--pages', pages);
}

/** Whoever ends this program means the other one, and whoever has started it hears how that went. */
function endWith(program) {
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => program.kill(signal));
  program.on('exit', (code, signal) => process.exit(code ?? 128 + constants.signals[signal]));
  // Signals to npm end the shell between it and this program, and don't come further.
  const shell = process.env.npm_lifecycle_event && process.ppid;
  if (shell) setInterval(() => process.ppid === shell || program.kill('SIGTERM'), 500);
}

/** Where this machine has the texts of the apps, unless the build names another one. */
async function ownPort() {
  const { tsImport } = await import('tsx/esm/api');
  const { buildSettings } = await tsImport('../src/services/build-settings.ts', import.meta.url);
  const { isThisMachine } = await tsImport('../src/services/backend.ts', import.meta.url);
  const { cloudHost } = buildSettings;
  return isThisMachine(cloudHost) ? (process.env.PORT ?? new URL(`http://${cloudHost}`).port) : undefined;
}

/** One that runs already serves the apps as well. */
async function startLibrary(port) {
  const answers = await fetch(`http://127.0.0.1:${port}/ext/readermobile/bible/list`, {
    signal: AbortSignal.timeout(2000),
  }).then(
    (answer) => answer.ok,
    () => false,
  );
  if (answers) return;
  const library = startProgram('library/main.ts', ['--port', port], { stdio: ['ignore', 'ignore', 'inherit'] });
  process.on('exit', () => library.kill());
}
