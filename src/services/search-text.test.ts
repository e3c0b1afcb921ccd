import { expect, it } from 'vitest';
import {
  filterPattern,
  fulltextQuery,
  hitPattern,
  markHits,
  partPatterns,
  searchText,
  type SearchFlag,
} from './search-text';

const flags = (letters: string) => new Set(letters as Iterable<SearchFlag>);

it.each([
  // typed, flags, full-text query, patterns for parts of words
  ['love', '', '"love"', ['%love%']],
  ["God's love", '', '"God" "love"', ['%god%', '%love%']],
  ['God AND (love', '', '"God" "AND" "love"', ['%god%', '%and%', '%love%']],
  [' "for God  so" ', 'E', '"for God so"', ['%"for god  so"%']],
  ['???', '', undefined, []],
  ['', 'E', undefined, []],
])('builds the queries of %j with "%s"', (typed, letters, query, parts) => {
  expect(fulltextQuery(typed, flags(letters))).toBe(query);
  expect(partPatterns(typed, flags(letters))).toEqual(parts);
});

it.each([
  [
    'love?',
    '',
    'Love, beloved <i class="love">love</i>',
    '<hl-s>Love</hl-s>, beloved <i class="love"><hl-s>love</hl-s></i>',
  ],
  ['l s', 'P', 'His l', 'His <hl-s>l</hl-s>'],
  ['love', 'P', 'beloved', 'be<hl-s>love</hl-s>d'],
  ['so loved', 'E', 'God so  loved, so', 'God <hl-s>so  loved</hl-s>, so'],
  ['Бог', '', 'Ибо так возлюбил Бог мир', 'Ибо так возлюбил <hl-s>Бог</hl-s> мир'],
  ['...', 'P', 'a < b', 'a < b'],
  ['amp', 'P', 'Salt &amp; a lamp', 'Salt &amp; a l<hl-s>amp</hl-s>'],
])('marks the hits of %j with "%s"', (typed, letters, text, marked) => {
  expect(markHits(text, hitPattern(typed, flags(letters)))).toBe(marked);
});

it('straightens what is shown, and keeps dashes', () => {
  expect(searchText('  “God’s” – love ')).toBe('"God\'s" – love');
});

it('finds a title however its dashes and quotation marks are written', () => {
  expect('The Lord’s Day — morning (1)').toMatch(filterPattern("lord's day - morning (1"));
});
