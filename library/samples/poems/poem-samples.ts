import { fileURLToPath } from 'node:url';
import { readLanguages, writeEntries } from '../entry-module';
import { readRecordings } from '../recordings/recordings';
import type { SampleModule } from '../sample-module';
import { readEntries, type Edition } from '../source-text';

const source = fileURLToPath(new URL('poems.txt', import.meta.url));

export const poemBook: SampleModule = {
  category: 'poems',
  id: 1,
  about: { title: 'Sample Poems', language: 'en', default_for: '' },
  inputs: [source],
  write: ({ module }, edition) => writeEntries(module, 'poems', ['writer'], readPoems(edition)),
  recordings: () => readRecordings(source, 'en'),
};

const readPoems = (edition: Edition) =>
  readEntries(source, edition).map((entry) => ({
    columns: { number: Number(entry.heading), writer: entry.fields['writer'] },
    languages: readLanguages(entry),
  }));
