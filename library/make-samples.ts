import { parseArgs } from 'node:util';
import { Advice, command } from './command';
import { makeSamples } from './samples/make';
import { largeCollection } from './samples/sermons/large-collection';

await command('Making the sample modules', async () => {
  const { values, positionals } = parseArgs({ allowPositionals: true, options: { large: { type: 'boolean' } } });
  const [folder] = positionals;
  if (values.large && !folder) throw new Advice('Name a folder for the large collection: it takes 300 MB.');
  const made = await makeSamples(folder ?? '.data/library', values.large ? [largeCollection] : undefined);
  for (const title of made) console.log(`Made the sample module "${title}"`);
});
