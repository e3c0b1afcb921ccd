import { parseArgs } from 'node:util';
import { command } from './command';
import { makeSamples } from './samples/make';

await command('Making the sample modules', async () => {
  const folder = parseArgs({ allowPositionals: true }).positionals[0] ?? '.data/library';
  for (const title of await makeSamples(folder)) console.log(`Made the sample module "${title}"`);
});
