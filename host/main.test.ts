/*
 * Runs the desktop program in processes of its own, to test what only real processes show: kills,
 * second starts, updates and failed starts. A run tells its address in the first line on stdout
 * and its complaints on stderr, and the tests wait for those lines. The first three tests share
 * one data folder, so each has to leave it in a state from which the next can start.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, readdirSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { afterAll, expect, test } from 'vitest';
import { connectPage } from '../tests/stand-ins/host-page';
import { temporaryFolder } from '../tests/stand-ins/temporary-folder';

const folder = temporaryFolder();
const data = join(folder, 'data');
writeFileSync(join(folder, 'index.html'), '<!doctype html><head></head>');
const started: ReturnType<typeof spawn>[] = [];
// Ends runs that a failed test has left behind. SIGKILL also ends one that is stopped.
afterAll(() => started.forEach((run) => run.kill('SIGKILL')));

/**
 * `args` come after the default `--pages`, so a test can name other pages, which relies on the
 * later option counting.
 */
function start(args: string[], environment: Record<string, string> = {}) {
  const run = spawn(
    process.execPath,
    ['--import', 'tsx', join(import.meta.dirname, 'main.ts'), 'desktop', '--pages', folder, ...args],
    { env: { ...process.env, ...environment }, stdio: ['ignore', 'pipe', 'pipe'] },
  );
  started.push(run);
  return run;
}

/** Starts without a window; answers the run and the page's address. */
async function startHost() {
  const run = start(['--no-window', '--data', data]);
  const [address] = (await once(createInterface(run.stdout), 'line')) as [string];
  return { run, address };
}

test('what was confirmed before a kill is there at the next start, and nothing half done', async () => {
  const { run, address } = await startHost();
  const { values, databases } = await connectPage(address);
  const db = await databases.open('user.db');
  await db.run([
    ['CREATE TABLE notes (title TEXT)', []],
    ['INSERT INTO notes VALUES (?)', ['kept']],
  ]);
  // A transaction without COMMIT, still open when the process is killed; its row must not be there
  // afterwards.
  await db.run([
    ['BEGIN', []],
    ['INSERT INTO notes VALUES (?)', ['half done']],
  ]);
  // `$&` would change if the text went through `replace` as a replacement string, and `</script>`
  // would end the element that carries the values in the page.
  values.set('settings', '{"uiLanguage":"de"} $& </script>');
  await values.saved();
  run.kill('SIGKILL');
  await once(run, 'exit');
  // Plants what an interrupted run can leave. Names with `.reader-part` and `restore.db` have to
  // go at the next start, but `theirs.part` doesn't carry the app's mark and stays.
  const recordings = join(data, 'media/poems/1/12');
  mkdirSync(recordings, { recursive: true });
  for (const file of ['en', 'de.reader-part', 'theirs.part']) writeFileSync(join(recordings, file), 'sound');
  const parts = ['bible1.db.reader-part', 'backup.db.reader-part-journal', 'restore.db'];
  for (const part of parts) writeFileSync(join(data, part), 'SQLite');

  const next = await startHost();
  expect(readdirSync(recordings)).toEqual(['en', 'theirs.part']);
  expect(readdirSync(data).filter((name) => parts.includes(name))).toEqual([]);
  const page = await (await fetch(next.address)).text();
  // Stops at the first `</script>`, so the parse succeeds only if the one inside the value was
  // escaped.
  const served = JSON.parse(/<script type="application\/json".*?>(.*?)<\/script>/.exec(page)![1]);
  expect(served.values.settings).toBe('{"uiLanguage":"de"} $& </script>');
  const again = await (await connectPage(next.address)).databases.open('user.db');
  expect(await again.all('SELECT * FROM notes', [])).toEqual([{ title: 'kept' }]);
  next.run.kill();
  await once(next.run, 'exit');
});

test('a second start finds the running app, which ends soon after its last page has gone', async () => {
  const { run, address } = await startHost();
  expect((await startHost()).address).toBe(address);

  // Listens before the page closes, so that the exit can't be missed. The page's arrival cancels
  // the long wait for one to open; after it leaves, `absence` gives it five seconds to return.
  const ended = once(run, 'exit');
  const page = await connectPage(address);
  // Not followed by `saved()`: the orderly end itself has to bring this value to the disk.
  page.values.set('last', 'word');
  await page.close();
  expect(await ended).toEqual([0, null]);
  const { run: next, address: later } = await startHost();
  expect(await (await fetch(later)).text()).toContain('"last":"word"');
  next.kill();
  // Code 0 and no signal mean that the program handled the request to end and wasn't simply killed
  // by it.
  expect(await once(next, 'exit')).toEqual([0, null]);
});

test('a start beside a run that has stopped to answer says so, and a damaged lock keeps nobody out', async () => {
  const { run } = await startHost();
  // A stopped process keeps its lock and its port but answers nothing. Its number in the message
  // lets the user find it.
  run.kill('SIGSTOP');
  const second = start(['--no-window', '--data', data]);
  const [line] = (await once(createInterface(second.stderr), 'line')) as [string];
  expect(line).toContain(`does not answer. Its process, ${run.pid},`);
  run.kill('SIGKILL');
  await once(run, 'exit');

  writeFileSync(join(data, '.host/lock'), 'no database'.repeat(100));
  const next = await startHost();
  // The second start shows that the damaged lock was not just passed over: a working one is in
  // place again.
  expect((await startHost()).address).toBe(next.address);
  next.run.kill();
});

test('a start after an update asks to close the window that is open, which goes on with its own version', async () => {
  const [older, newer, current] = ['older', 'newer', 'current'].map((name) => join(folder, name));
  for (const [index, pages] of [older, newer].entries()) {
    mkdirSync(pages);
    writeFileSync(join(pages, 'index.html'), `<!doctype html><head></head>Release ${index + 1}`);
    writeFileSync(join(pages, `screen-${index + 1}.js`), '');
  }
  // The link stands for an installed app; pointing it to another folder is the update.
  symlinkSync(older, current);
  const args = ['--no-window', '--data', join(folder, 'updated'), '--pages', current];
  const run = start(args);
  const [address] = (await once(createInterface(run.stdout), 'line')) as [string];
  const page = await connectPage(address);
  rmSync(current);
  symlinkSync(newer, current);

  const second = start(args);
  const [line] = (await once(createInterface(second.stderr), 'line')) as [string];
  expect(line).toContain('Close its windows');
  // Only the older release has `screen-1.js`, so this shows that the running app doesn't follow
  // the link to the newer one.
  expect((await fetch(`${address}screen-1.js`)).status).toBe(200);

  await page.close();
  // The first run isn't waited for and may still be in its `absence`; with no page open, a start
  // has to come up with the new release all the same.
  const [next] = (await once(createInterface(start(args).stdout), 'line')) as [string];
  expect(await (await fetch(next)).text()).toContain('Release 2');
});

test('what hinders the start is told in one line', async () => {
  const taken = createServer().listen(0, '127.0.0.1');
  await once(taken, 'listening');
  const port = String((taken.address() as AddressInfo).port);
  // Each case fails at another step: a port in use, an address where a host is expected, a file in
  // the place of the data folder, a missing browser, and one that ends at once.
  const cases: [args: string[], line: string, environment?: Record<string, string>][] = [
    [['--no-window', '--data', join(folder, 'a'), '--port', port], `Port ${port} can't be used`],
    [['--online', 'https://reader.example/'], '--online takes a host'],
    [['--no-window', '--data', join(folder, 'index.html')], "The app can't keep its data in"],
    [['--data', join(folder, 'b')], 'No browser was found', { BROWSER_PATH: join(folder, 'missing') }],
    [['--data', join(folder, 'c')], '/bin/false opens no window', { BROWSER_PATH: '/bin/false' }],
  ];
  const told = await Promise.all(
    cases.map(async ([args, , environment]) => {
      const run = start(args, environment);
      const lines: string[] = [];
      createInterface(run.stderr).on('line', (line) => lines.push(line));
      // `close` comes after the output streams have ended, unlike `exit`, so no line on stderr is
      // lost.
      const [code] = await once(run, 'close');
      return [code, ...lines];
    }),
  );
  taken.close();
  // Compares whole arrays: exit code 1 and exactly one line. A stack trace would add lines and
  // fail the test.
  expect(told).toEqual(cases.map(([, line]) => [1, expect.stringContaining(line)]));
});
