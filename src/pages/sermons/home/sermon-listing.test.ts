/*
 * Checks the sorting and finding of sermon rows against four small sermons, which pass through
 * `sermonRow` first as in the app. The expected orders are lists of row keys, that is of date
 * codes.
 */
import { expect, it } from 'vitest';
import type { SermonListEntry } from '../../../content/sermons/sermon-module';
import { compareDaysAndParts, compareTexts } from '../../../content/sermons/sermon-order';
import { filterPattern } from '../../../services/search-text';
import { foundSermons, sermonRow, sortedSermons } from './sermon-listing';

/**
 * Each row tests something: one has no series, two share a series, one title carries markup, and
 * only the third is marked as new.
 */
const rows = [
  ['47-0412A', 'Zion', ''],
  ['47-0412M', 'abba', 'Seed'],
  ['47-0412', 'Bread & <i>salt</i>', 'Seed', true],
  ['65-0101', 'Alms', 'Days (1)'],
].map(([sermonDatetime, sermonTitle, sermonSeries, isNew]) =>
  sermonRow({ sermonDatetime, sermonTitle, sermonSeries, new: isNew } as SermonListEntry),
);

it.each([
  ['dateAsc', false, ['47-0412', '47-0412M', '47-0412A', '65-0101']],
  ['dateDesc', false, ['65-0101', '47-0412A', '47-0412M', '47-0412']],
  ['dateDesc', true, ['47-0412', '65-0101', '47-0412A', '47-0412M']],
  ['titleAsc', false, ['65-0101', '47-0412', '47-0412A', '47-0412M']],
  ['seriesAsc', false, ['65-0101', '47-0412', '47-0412M', '47-0412A']],
  ['seriesDesc', false, ['47-0412', '47-0412M', '65-0101', '47-0412A']],
])('orders sermons by %s, with new ones first: %s', (mode, newFirst, dates) => {
  // In `seriesDesc` the two of Seed come before Days but still run 47-0412, 47-0412M, and Zion,
  // without a series, ends the list.
  const sorted = sortedSermons(rows, mode, newFirst, compareDaysAndParts);
  expect(sorted.map(({ key }) => key)).toEqual(dates);
});

// As plain text A comes before M, while the comparison by days and parts puts M first.
it('takes the date codes of the other collection as plain text', () => {
  const sorted = sortedSermons(rows, 'dateAsc', false, compareTexts);
  expect(sorted.map(({ key }) => key)).toEqual(['47-0412', '47-0412A', '47-0412M', '65-0101']);
});

it.each([
  ['seed', ['47-0412M <hl-s>Seed</hl-s>', '47-0412 <hl-s>Seed</hl-s>']],
  ['(1)', ['65-0101 Days <hl-s>(1)</hl-s>']],
  ['7\u20130412m', ['4<hl-s>7-0412M</hl-s> Seed']],
  ['amp', []],
  ['i', ['47-0412A ']],
])('finds "%s" in dates, titles and series', (typed, found) => {
  // Searching for `i` finds only Zion: the tag in the title of 47-0412 doesn't count as a hit.
  expect(foundSermons(rows, filterPattern(typed)).map(({ metaInfoVisible }) => metaInfoVisible)).toEqual(found);
});
