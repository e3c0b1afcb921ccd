import { readdirSync, readFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import { wholeRanges } from './recent-searches';

it('knows a search of the whole in the words of every language', () => {
  const folder = 'src/assets/i18n/';
  for (const file of readdirSync(folder).filter((name) => /^[a-z]{2}\.json$/.test(name))) {
    const texts = JSON.parse(readFileSync(folder + file, 'utf8')) as Record<string, string>;
    expect([...wholeRanges]).toContain(texts['ADVANCED_BOOK_RANGE_ALL']);
    expect([...wholeRanges]).toContain(texts['ADVANCED_BOOK_RANGE_LOADING']);
  }
});
