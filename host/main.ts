/*
 * Starts the host for one setting and stays until a reason to end comes up. The arguments become
 * options first; then the run is either taken for the data folder or found to exist already. In
 * the second case only the address of that run is shown and this process ends. Otherwise the host
 * starts, its address is announced for later runs to find, and a window opens on it. The end is
 * orderly, in the order window, host, run, unless the browser fails. Errors from the run pass
 * through advice, so that the terminal gets one line and exit code 1.
 */
import type { ChildProcess } from 'node:child_process';
import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { existsSync, readFileSync, realpathSync } from 'node:fs';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import { openWindow } from './app-window';
import { appSettings, DataFolder, type AppSetting } from './data-folder';
import { startHost, type HostOptions } from './host';
import { SingleRun } from './single-run';
import { endAtStandstill } from './standstill';

const usage = `Usage: host/main.ts ${appSettings.join('|')} [options]
  --online <host>   where the online side answers, if not where the build says; a port alone is one of this machine
  --data <folder>   keeps the app's data here instead of the user's own place
  --pages <folder>  the built app, if not dist/app/browser
  --port <port>     the host's own port, if not the one of the last run
  --output-port <port>  where the local network sees what is presented, if not 8080
  --updates <source>  the folder or address where newer versions of the app are published
  --no-window       prints the page's address instead of opening a window`;

interface Options extends HostOptions {
  windowless?: boolean;
}

function readArguments(): Options {
  const { positionals, values } = parseArgs({
    allowPositionals: true,
    options: {
      online: { type: 'string' },
      data: { type: 'string' },
      pages: { type: 'string', default: join(import.meta.dirname, '../dist/app/browser') },
      port: { type: 'string' },
      'output-port': { type: 'string' },
      updates: { type: 'string', default: process.env['READER_UPDATES'] },
      'no-window': { type: 'boolean' },
    },
  });
  // The cast only satisfies the compiler; the next line does the checking. Without a positional
  // this is undefined, and the length check answers with the usage.
  const setting = positionals[0] as AppSetting;
  if (positionals.length !== 1 || !appSettings.includes(setting)) throw new Error(usage);
  if (!existsSync(join(values.pages, 'index.html'))) {
    throw new Error(`There is no built app in ${values.pages}. Build it, or name its folder with --pages.`);
  }
  return {
    setting,
    folder: new DataFolder(setting, values.data),
    // A build that is made meanwhile takes its place, but this run goes on with its own.
    pages: realpathSync(values.pages),
    port: values.port === undefined ? undefined : Number(values.port),
    online: values.online === undefined ? undefined : onlineHost(values.online),
    outputPort: values['output-port'] === undefined ? undefined : Number(values['output-port']),
    updateSource: values.updates || undefined,
    windowless: values['no-window'],
  };
}

function onlineHost(text: string): string {
  if (/^\d+$/.test(text)) return `localhost:${text}`;
  if (/^([\w.-]+|\[[\da-f:]+\])(:\d+)?$/i.test(text)) return text;
  throw new Error(`--online takes a host, as in "reader.example" or "reader.example:8443", or a port, not "${text}".`);
}

/** The start page lists the digests of all scripts. */
const buildOf = (pages: string) =>
  createHash('sha256')
    .update(readFileSync(join(pages, 'index.html')))
    .digest('base64url');

async function run(options: Options): Promise<void> {
  options.folder.make();
  const own = await SingleRun.takeOrFind(options.folder, buildOf(options.pages));
  if (typeof own === 'string') {
    await show(own, options);
    return;
  }
  // Comes after the return above, so a process that has merely found another run removes nothing
  // from the folder which that run is using.
  options.folder.removeParts();
  const host = await startHost(options);
  own.announce(host.address);
  const window = await show(host.address, options);
  endAtStandstill(join(options.folder.own, 'errors.log'));

  // A signal or a deserted host leads on to the closing steps. A failed browser rejects instead,
  // which skips them and goes straight to the catch in main. Without a window, nothing is raced
  // for it.
  await Promise.race([host.deserted, stopped(), ...(window ? [failed(window)] : [])]);
  window?.kill();
  await host.close();
  // Last, so that the run is given up only when the host has finished closing.
  own.end();
}

async function show(address: string, { windowless, setting, folder }: Options): Promise<ChildProcess | undefined> {
  if (windowless) {
    console.log(address);
    return undefined;
  }
  const window = openWindow(address, { phone: setting !== 'desktop', folder: folder.own });
  // Also rejects if the child emits "error" first, as it does when the executable doesn't exist.
  // That is how a failed start gets to advice with a syscall that begins with "spawn".
  await once(window, 'spawn');
  return window;
}

/** A signal may come twice, from the terminal and from whoever has started this program. */
const stopped = () =>
  new Promise((resolve) => ['SIGINT', 'SIGTERM', 'SIGHUP'].forEach((signal) => process.on(signal, resolve)));

/** A browser that hands over to one that is open ends as well, but without a failure. */
const failed = (window: ChildProcess) =>
  new Promise((_, reject) =>
    window.on('exit', (code) => {
      // The code is 0 after a normal end and null after a signal, such as the one from kill() in
      // run. In both cases this promise stays pending and the race goes on without it.
      if (!code) return;
      const { spawnfile } = window;
      reject(new Error(`${spawnfile} opens no window. Start it by hand to see why, or name another in BROWSER_PATH.`));
    }),
  );

/** One line that says what to do. */
function advice({ code, syscall = '', message }: NodeJS.ErrnoException, { port, folder }: Options): string {
  // Errors thrown by this program itself carry no code, and their message is already the advice.
  // The order matters: whatever has a code but comes from neither listening nor spawning is put
  // down to the data folder.
  if (!code) return message;
  if (syscall === 'listen') return `Port ${port} can't be used (${code}). Choose another with --port, or leave it out.`;
  if (syscall.startsWith('spawn')) return `The browser can't be started (${code}). Name another one in BROWSER_PATH.`;
  return `The app can't keep its data in ${folder.root} (${message}). Make room there, or choose another folder with --data.`;
}

async function main(): Promise<void> {
  const options = readArguments();
  // readArguments stays outside this catch, because advice needs the options and the messages
  // about arguments are meant to be read as they are.
  await run(options).catch((e: Error) => {
    throw new Error(advice(e, options));
  });
}

// Exits explicitly, since something still open, such as a child process, could otherwise keep this
// one running.
main().then(
  () => process.exit(),
  (e: Error) => {
    console.error(e.message);
    process.exit(1);
  },
);
