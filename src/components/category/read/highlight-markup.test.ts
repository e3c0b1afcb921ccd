/*
 * Runs the highlighter on one small piece of markup per row, and compares both the rebuilt markup
 * and the sorted list of colours left in it.
 */
import { expect, it } from 'vitest';
import { highlighted } from './highlight-markup';

/**
 * The end is cut to the number of characters, so this covers a text of any length.
 */
const all = { start: 0, end: Infinity };

// Stretches exclude their end and count characters outside tags: 4 to 6 in "God so loved" is "so".
// Taking its colour away splits the old run into 0 to 4 and 6 to 12.
it.each([
  [
    'a whole verse, its number too',
    '<p><pn>1</pn> In the</p>',
    all,
    2,
    '<p><pn><hl-2>1</hl-2></pn><hl-2> In the</hl-2></p>',
    [2],
  ],
  ['a part', 'God so loved', { start: 4, end: 6 }, 0, 'God <hl-0>so</hl-0> loved', [0]],
  [
    'the middle of another colour',
    '<hl-1>God so loved</hl-1>',
    { start: 4, end: 6 },
    -1,
    '<hl-1>God </hl-1>so<hl-1> loved</hl-1>',
    [1],
  ],
  ['over older colours', '<hl-1>God</hl-1> so <hl-3>loved</hl-3>', all, 4, '<hl-4>God so loved</hl-4>', [4]],
  ['nothing left', '<p><hl-1>God</hl-1></p>', all, -1, '<p>God</p>', []],
  ['across a tag', 'a<em>bc</em>d', { start: 0, end: 2 }, 0, '<hl-0>a</hl-0><em><hl-0>b</hl-0>c</em>d', [0]],
  ['touching runs of one colour', '<hl-0>God</hl-0> so', { start: 4, end: 6 }, 0, '<hl-0>God so</hl-0>', [0]],
  ['only blanks', 'God so', { start: 3, end: 4 }, 0, 'God so', []],
  [
    'a character reference is one character',
    'Salt &amp; light',
    { start: 5, end: 7 },
    0,
    'Salt <hl-0>&amp; </hl-0>light',
    [0],
  ],
  ['right-to-left text and emoji', 'שלום 😀', { start: 5, end: 7 }, 0, 'שלום <hl-0>😀</hl-0>', [0]],
])('colours %s', (_name, html, stretch, colour, text, indexes) => {
  expect(highlighted(html, stretch, colour)).toEqual({ text, indexes });
});
