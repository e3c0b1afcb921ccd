// npm run bench: every figure that the app keeps to, beside a bare floor. `npm run bench -- <words>` measures only the
// subjects that match.
import { browserForTests, dependencies } from './install.mjs';
import { runProgram } from './run.mjs';
import { app, barePage, samples } from './steps.mjs';

await dependencies();
browserForTests();
await app();
await barePage();
samples();
process.exit(runProgram('tools/bench/main.ts', process.argv.slice(2)) ? 0 : 1);
