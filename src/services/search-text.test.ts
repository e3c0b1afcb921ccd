import { expect, it } from 'vitest';
import {
  filterPattern,
  fulltextQuery,
  hitPattern,
  isSearchable,
  markHits,
  searchText,
  type SearchFlag,
} from './search-text';

const flags = (letters: string) => new Set(letters as Iterable<SearchFlag>);

it.each([
  ['love', '', '"love"'],
  ["God's love", '', '"God" "love"'],
  ['God AND (love', '', '"God" "AND" "love"'],
  [' "for God  so" ', 'E', '"for God so"'],
  ["l'Éternel – dit", 'E', '"l Éternel dit"'],
  ['???', '', undefined],
  ['', 'E', undefined],
])('builds the query of %j with "%s"', (typed, letters, query) => {
  expect(fulltextQuery(typed, flags(letters))).toBe(query);
});

it.each([
  ['ab', false],
  ['abc', true],
  ['a?', true],
  ['???', false],
])('tells whether %j can be searched: %s', (typed, searchable) => {
  expect(isSearchable(typed)).toBe(searchable);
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
  ['so loved', 'E', 'God so <i>loved</i> us', 'God <hl-s>so </hl-s><i><hl-s>loved</hl-s></i> us'],
  [
    'loved',
    '',
    'lo<f>x</f>ved<hl-1>, loved</hl-1>',
    '<hl-s>lo</hl-s><f><hl-s>x</hl-s></f><hl-s>ved</hl-s><hl-1>, <hl-s>loved</hl-s></hl-1>',
  ],
  ['world God', 'E', '<p>the world</p><p>God</p>', '<p>the <hl-s>world</hl-s></p><p><hl-s>God</hl-s></p>'],
  ['God´s', 'EP', 'God`s, Godʼs', '<hl-s>God`s</hl-s>, <hl-s>Godʼs</hl-s>'],
  ["God's", 'EP', 'God said: God’s', 'God said: <hl-s>God’s</hl-s>'],
  ['love?', 'EP', 'beloved', 'be<hl-s>love</hl-s>d'],
  ['schoner', 'A', 'Schöner, Scho\u0308ner, schön', '<hl-s>Schöner</hl-s>, <hl-s>Scho\u0308ner</hl-s>, schön'],
  ["l'eternel dit", 'EA', 'L’Éternel dit', '<hl-s>L’Éternel dit</hl-s>'],
  ['Schöner', 'A', 'schoner', '<hl-s>schoner</hl-s>'],
  ['мой', 'A', 'Бог мои\u0306, мой, мои', 'Бог <hl-s>мои\u0306</hl-s>, <hl-s>мой</hl-s>, мои'],
  ['Бог', 'A', 'Бо\u0301г', '<hl-s>Бо\u0301г</hl-s>'],
  ['Σιών 한국 שָׁלוֹם', 'A', 'Σιών 한국 שָׁלוֹם', '<hl-s>Σιών</hl-s> <hl-s>한국</hl-s> <hl-s>שָׁלוֹם</hl-s>'],
  ['שָׁלוֹם', 'E', 'שָׁ֖לוֹם֙ שלום', '<hl-s>שָׁ֖לוֹם֙</hl-s> שלום'],
  ['scho\u0308n мои\u0306', '', 'schön, мой', '<hl-s>schön</hl-s>, <hl-s>мой</hl-s>'],
  ['schön', 'P', 'unscho\u0308n', 'un<hl-s>scho\u0308n</hl-s>'],
  ['\u1112\u1161\u11ab\u1100\u116e\u11a8', '', '한국', '<hl-s>한국</hl-s>'],
  ['12', '', '<p><pn>12</pn> and 12 men</p>', '<p><pn>12</pn> and <hl-s>12</hl-s> men</p>'],
  ['schon', '', 'schön, schon', 'schön, <hl-s>schon</hl-s>'],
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

it('filters for a blank at the end as well', () => {
  expect('1 John').toMatch(filterPattern('1 '));
  expect('1 John').not.toMatch(filterPattern('John '));
});
