// npm test: everything, on a new machine too. `npm test -- <words>` runs the tests of the files that match.
import { browserForTests, dependencies } from './install.mjs';
import { run } from './run.mjs';
import { app, journeysApp, samples } from './steps.mjs';

await dependencies();
const node = (file, ...args) => run(process.execPath, [`node_modules/${file}`, ...args], { shell: false });
const only = process.argv.slice(2);

const checked =
  only.length > 0 ||
  [
    node('typescript/bin/tsc', '--noEmit'),
    node('eslint/bin/eslint.js', '.'),
    node('prettier/bin/prettier.cjs', '--check', '--log-level=warn', '.'),
  ].every(Boolean);

browserForTests();
await app();
await journeysApp();
samples();
const passed = node('vitest/vitest.mjs', 'run', ...only);
process.exit(checked && passed ? 0 : 1);
