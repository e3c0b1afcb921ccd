/*
 * Runs a process that blocks itself with an endless query, and checks that the watching thread
 * kills it and leaves a line in the log.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../tests/stand-ins/temporary-folder';

const folder = temporaryFolder();

test('a statement without end ends with its process, so that the app can be started again', async () => {
  const log = join(folder, 'errors.log');
  // The query blocks the event loop after 100 ms, before the first beat at 1000 ms. The count
  // stays 0, so the watcher's second look makes two misses, the limit given here.
  const program = `
    import Sqlite from 'better-sqlite3';
    import { endAtStandstill } from './host/standstill';
    endAtStandstill(${JSON.stringify(log)}, 2);
    setTimeout(() => new Sqlite(':memory:').prepare(
      'WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n) SELECT count(*) FROM n').get(), 100);`;
  const run = spawn(process.execPath, ['--import', 'tsx', '--input-type=module', '-e', program], { stdio: 'inherit' });
  expect(await once(run, 'exit')).toEqual([null, 'SIGKILL']);
  expect(readFileSync(log, 'utf8')).toContain('took too long');
});
