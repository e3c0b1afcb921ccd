import { readdirSync, readFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import { MemoryValues } from '../../tests/stand-ins/memory-values';
import { RecentSearches, wholeRanges } from './recent-searches';

it('knows a search of the whole in the words of every language', () => {
  const folder = 'src/assets/i18n/';
  for (const file of readdirSync(folder).filter((name) => /^[a-z]{2}\.json$/.test(name))) {
    const texts = JSON.parse(readFileSync(folder + file, 'utf8')) as Record<string, string>;
    expect([...wholeRanges]).toContain(texts['ADVANCED_BOOK_RANGE_ALL']);
    expect([...wholeRanges]).toContain(texts['ADVANCED_BOOK_RANGE_LOADING']);
  }
});

it('keeps the searches of all windows', () => {
  const values = new MemoryValues();
  const windows = [0, 1].map(() => new RecentSearches(values, 'bibleRecentSearches'));
  for (const [i, searchQuery] of ['faith', 'hope', 'love'].entries()) {
    windows[i % 2].save({ searchQuery, bookRange: 'All', exactPhrase: false, partOfWord: false });
  }
  for (const window of windows)
    expect(window.get().map((search) => search.searchQuery)).toEqual(['love', 'hope', 'faith']);
});
