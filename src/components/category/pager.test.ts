import { expect, it } from 'vitest';
import { Pager } from './pager';

const list = (length: number) => Array.from({ length }, (_, i) => i + 1);

it.each([
  ['an empty list', 0, 1, [0, 0, 0], false, false],
  ['the first of two pages', 250, 1, [1, 200, 250], false, true],
  ['the second', 250, 201, [201, 250, 250], true, false],
  ['exactly one page', 200, 1, [1, 200, 200], false, false],
  ['a saved start in a list that has become shorter', 250, 601, [201, 250, 250], true, false],
  ['a saved start in a list that has become empty', 0, 601, [0, 0, 0], false, false],
  ['a start before the first entry', 250, -60, [1, 200, 250], false, true],
])('shows %s', (_, length, start, [first, last, count], previous, next) => {
  const pager = new Pager<number>();
  pager.entries = list(length);
  pager.goToPage(1, start);
  expect([pager.entriesStart, pager.entriesEnd, pager.entriesCount]).toEqual([first, last, count]);
  expect(pager.visibleEntries).toEqual(list(length).slice(Math.max(first - 1, 0), last));
  expect([pager.showPrevious, pager.showNext]).toEqual([previous, next]);
});

it('steps through the pages, each with the positions in the whole list, and ends with the new page in view', async () => {
  const steps: unknown[] = [];
  const pager = new Pager<number, string>();
  pager.entries = list(5);
  pager.setMaxEntriesPerPage(2);
  pager.addMiddleware((entry, position) => `${position}:${entry}`);
  pager.addListener((direction) => steps.push(direction));
  pager.setContentElement({
    scrollToTop: () => steps.push('top'),
    scrollToBottom: () => steps.push('bottom'),
  });
  pager.goToPage(1, 1);
  pager.goToNextPage();
  expect(pager.visibleEntries).toEqual(['2:3', '3:4']);
  pager.goToPreviousPage();
  expect(pager.visibleEntries).toEqual(['0:1', '1:2']);
  await new Promise((resolve) => setTimeout(resolve));
  expect(steps).toEqual([1, 1, -1, 'top', 'bottom']);

  pager.resetDisplay();
  expect([pager.visibleEntries, pager.showNext]).toEqual([[], false]);
});
