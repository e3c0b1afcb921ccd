// npm start | npm run desktop | npm run phone
import { existsSync } from 'node:fs';
import { resolve } from 'node:path';
import { parseArgs } from 'node:util';
import { app, dependencies, giveUp, root, samples, startProgram } from './steps.mjs';

const [setting = 'web', ...options] = process.argv.slice(2);
const port = Number(process.env.PORT ?? 8100);

// Before minutes go into installing and building.
const { data } = parseArgs({ args: options, options: { data: { type: 'string' } }, strict: false }).values;
if (setting === 'web' && data && !existsSync(resolve(root, data)))
  giveUp(`There is no folder ${resolve(root, data)}. Name another one with "--data".`);

const libraryAnswers = () =>
  fetch(`http://127.0.0.1:${port}/ext/readermobile/bible/list`, { signal: AbortSignal.timeout(2000) }).then(
    (answer) => answer.ok,
    () => false,
  );

try {
  dependencies();
  await app();
  samples();
} catch (e) {
  giveUp(
    ['EACCES', 'EROFS', 'EPERM', 'ENOSPC'].includes(e.code)
      ? `Nothing can be written here (${e.message}): free some space or move the project to a folder of yours, then start again.`
      : String(e.stack),
  );
}

const end = (program) => program.on('exit', (code) => process.exit(code ?? 0));

if (setting === 'web') {
  end(startProgram('library/main.ts', ['--port', port, ...options]));
} else {
  // The apps download their modules from the library; one that runs already serves them as well.
  const library = (await libraryAnswers())
    ? undefined
    : startProgram('library/main.ts', ['--port', port], { stdio: ['ignore', 'ignore', 'inherit'] });
  process.on('exit', () => library?.kill());
  end(startProgram('host/main.ts', [setting === 'phone' ? 'android' : setting, '--online', port, ...options]));
}
