/*
 * Runs the library's command line programs as a user would and judges them by exit code, output
 * and the files they leave. The cases share one temporary folder, in which the second test makes
 * its modules in a folder of its own.
 */
import { existsSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, type AddressInfo } from 'node:net';
import { join } from 'node:path';
import Sqlite from 'better-sqlite3';
import { expect, it } from 'vitest';
import { runProgram } from '../tests/stand-ins/library-program';
import { temporaryFolder } from '../tests/stand-ins/temporary-folder';

const folder = temporaryFolder();

// The arguments come from functions, so that the port is taken only when its case runs.
it.each([
  [
    'a port that is taken',
    async () => ['--port', String(await takenPort()), '--data', folder, '--pages', folder],
    /^Port \d+ is taken\..+--port/,
  ],
  ['no modules', async () => ['--data', join(folder, 'none')], /^There is no folder .+make-samples/],
  ['an unknown option', async () => ['--prot', '1'], /Unknown option '--prot'/],
])('%s ends the start with one line that helps', async (_case, args, line) => {
  const { code, said } = await runProgram('main.ts', await args());
  expect(code).toBe(1);
  // The whole output has to be this one line, so a stack trace after it would fail too.
  expect(said.trim().split('\n')).toEqual([expect.stringMatching(line)]);
});

/**
 * Port 0 lets the system choose a free one. The server stays open, but unref keeps it from holding
 * up the end of the tests.
 */
async function takenPort(): Promise<number> {
  const server = createServer().listen(0, 'localhost').unref();
  await new Promise((listening) => server.once('listening', listening));
  return (server.address() as AddressInfo).port;
}

it('a kill while samples are made leaves whole modules, and the next start makes the rest', async () => {
  const data = join(folder, 'modules');
  const modules = () => (existsSync(data) ? readdirSync(data).filter((name) => /^bible\d\.db$/.test(name)) : []);
  // Each round gets a fifth more time, 500, 600, 720 and so on, until two modules have survived a
  // kill.
  for (let killedAfter = 500; modules().length < 2; killedAfter *= 1.2) {
    await runProgram('make-samples.ts', [data], killedAfter);
    // A module under its final name has to be complete, however early the kill came.
    for (const name of modules()) expect(verses(join(data, name))).toBe(name === 'bible3.db' ? 315 : 31_102);
  }
  await runProgram('make-samples.ts', [data]);
  expect(readdirSync(data).filter((name) => name.endsWith('.part'))).toEqual([]);
  expect(modules()).toHaveLength(3);
  expect((await runProgram('make-samples.ts', [data])).said).toBe('');

  // Somebody has made a module of their own from a sample, and doesn't want the others.
  const own = new Sqlite(join(data, 'bible3.db'));
  // The sample now differs from what was made, and its ".made" file gets another first word.
  // Neither may lead to its being made again, nor may the deleted bible2.db come back.
  own.exec('DELETE FROM scriptures_search WHERE rowid > 100').close();
  writeFileSync(
    join(data, 'bible3.db.made'),
    readFileSync(join(data, 'bible3.db.made'), 'utf8').replace(/^\w+/, 'older'),
  );
  rmSync(join(data, 'bible2.db'));
  expect((await runProgram('make-samples.ts', [data])).said).toBe('');
  expect(modules()).toEqual(['bible1.db', 'bible3.db']);
  expect(verses(join(data, 'bible3.db'))).toBe(100);
});

function verses(file: string): unknown {
  const db = new Sqlite(file, { readonly: true });
  const count = db.prepare('SELECT COUNT(*) FROM scriptures_search').pluck().get();
  db.close();
  return count;
}
