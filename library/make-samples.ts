import { parseArgs } from 'node:util';
import { Advice, command } from './command';
import { makeSamples, samplesFor } from './samples/make';
import { largeCollection } from './samples/sermons/large-collection';
import { largeSongbook } from './samples/songs/composed-songbook';

await command('Making the sample modules', async () => {
  const { values, positionals } = parseArgs({ allowPositionals: true, options: { large: { type: 'boolean' } } });
  const [folder] = positionals;
  if (values.large && !folder) throw new Advice('Name a folder for the large modules: they take 350 MB.');
  const data = folder ?? '.data/library';
  const made = await makeSamples(data, values.large ? [largeCollection, largeSongbook] : samplesFor(data));
  for (const title of made) console.log(`Made the sample module "${title}"`);
});
