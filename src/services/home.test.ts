/*
 * Checks that recent searches pass through shared stored values from one HomeService to the next,
 * stay at a hundred and come back newest first.
 */
import { expect, it } from 'vitest';
import { MemoryValues } from '../../tests/stand-ins/memory-values';
import { HomeService } from './home';

const search = (searchQuery: string) => ({ searchQuery, bookRange: 'All', exactPhrase: false, partOfWord: false });

it('keeps the newest hundred searches, also those of earlier runs', () => {
  const values = new MemoryValues();
  for (let i = 0; i < 100; i++) new HomeService(values).saveRecentSearch(search(`${i}`));
  const service = new HomeService(values);
  service.saveRecentSearch(search('newest'));
  const queries = service.getRecentSearches().map(({ searchQuery }) => searchQuery);
  // The hundred and first search pushes out '0', the oldest, so '1' is now last.
  expect([queries.length, queries[0], queries.at(-1)]).toEqual([100, 'newest', '1']);
  service.deleteRecentSearch(0);
  expect(new HomeService(values).getRecentSearches()[0].searchQuery).toBe('99');
});
