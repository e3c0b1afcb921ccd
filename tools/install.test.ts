/*
 * Runs browserForTests in a Node.js process of its own, whose PATH has nothing but three shell
 * scripts in place of the system's programs. Files in their folder keep the state between calls.
 */
import { spawnSync } from 'node:child_process';
import { chmodSync, existsSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../tests/stand-ins/temporary-folder';

test('a new machine that is still updating itself gets its browser afterwards', () => {
  const folder = temporaryFolder();
  const program = (name: string, ...lines: string[]) => {
    writeFileSync(join(folder, name), ['#!/bin/sh', `cd ${folder}`, ...lines].join('\n'));
    chmodSync(join(folder, name), 0o700);
  };
  program('which', '[ -e "$1" ]');
  program('sudo', 'shift', 'exec "$@"');
  // The first call leaves the file busy and fails with the lock message, so apt waits three
  // seconds and repeats it. Then update passes, and install leaves the file chromium, which the
  // script for which finds.
  program(
    'apt-get',
    'if [ ! -e busy ]; then : > busy; echo "E: Could not get lock /var/lib/dpkg/lock-frontend." >&2; exit 100; fi',
    '[ "$1" = update ] || : > chromium',
  );
  const code = "import('./tools/install.mjs').then(({ browserForTests }) => browserForTests())";
  const { status, stdout } = spawnSync(process.execPath, ['-e', code], {
    cwd: join(import.meta.dirname, '..'),
    env: { PATH: folder },
    encoding: 'utf8',
  });
  expect([status, existsSync(join(folder, 'chromium'))]).toEqual([0, true]);
  expect(stdout).toContain('Waiting for it');
});
