/*
 * Five dates are packed both ways: ascending, 150 + 50 fills a page exactly; descending, 1 + 50
 * leaves no room for 150, so day 1 stands alone.
 */
import { expect, it } from 'vitest';
import { datePages } from './date-pages';

it.each<[direction: 1 | -1, pages: string[]]>([
  [1, ['1 2', '3 3', '4 4', '5 5']],
  [-1, ['5 5', '4 4', '3 2', '1 1']],
])('packs whole dates into pages of 200 entries (direction %i)', (direction, pages) => {
  const counts = Object.entries({ 3: 1, 1: 150, 5: 10, 2: 50, 4: 250 });
  const packed = datePages(new Map(counts.map(([day, count]) => [`2024-03-0${day}`, count])), direction);
  expect(packed.map((page) => page.map((date) => date.at(-1)).join(' '))).toEqual(pages);
});
