/*
 * Checks the markup that quoteSelected and quoteMarked build from one sample passage under
 * different options and reference places. Two wrappers lay a case's changes over the sample and
 * turn its option names into the set that the functions take. A third helper cuts off the outer
 * element, so that most cases compare the inside alone. The last case goes the other way and reads
 * a finished quotation back out of a note's markup.
 */
import { expect, it } from 'vitest';
import { ReferencePlace } from '../../services/copy-options';
import { getNoteQuotations } from './quotations';
import { type NoteQuotationOption, type QuotedPassage, quoteMarked, quoteSelected } from './quoted-verses';

const john: QuotedPassage = {
  category: 'bible',
  keys: [1, 43, 3],
  reference: 'John 3',
  versesReference: 'John 3:16-17',
  place: ReferencePlace.before,
  verses: [
    { key: 16, html: '<p><pn>16</pn> For <s>1063</s><hl-1>God</hl-1><f>*</f> so <i>loved</i></p>' },
    { key: 17, html: '<p>For\r\n<u>God</u></p>', annotation: 'see <b>v. 16</b>' },
  ],
};
const selected = (passage: Partial<QuotedPassage>, ...options: NoteQuotationOption[]) =>
  quoteSelected({ ...john, ...passage }, new Set(options));
const marked = (passage: Partial<QuotedPassage>, ...options: NoteQuotationOption[]) =>
  quoteMarked({ ...john, ...passage }, new Set(options));
/**
 * Anything without this outer element gives null, and the index then throws, which fails the case.
 */
const body = (quotation: string) => /^<q-\w data-link="[^"]*">(.*)<\/q-\w>$/s.exec(quotation)![1];

// In the colour case the hl-1 around a blank goes first; only then do the two hl-2 stand side by
// side and become one, "In the".
it.each([
  [selected({}), '<div><qv>16</qv><p>16 For God so loved</p></div><div><qv>17</qv><p>For God</p></div>'],
  [
    selected({}, 'formatting', 'highlights', 'annotations'),
    '<div><qv>16</qv><p><pn>16</pn> For <hl-1>God</hl-1> so <i>loved</i></p></div>' +
      '<div><qv>17</qv><div><p>For God</p></div><div class="annotation">see <b>v. 16</b></div></div>',
  ],
  [selected({}, 'only-reference'), '<qr><qv>16</qv><qv>17</qv>John 3:16-17</qr>'],
  [
    marked({ verses: [john.verses[1]] }, 'annotations'),
    '<div><qv>17</qv><p>For God</p></div><div class="annotation">see <b>v. 16</b></div>',
  ],
  [
    marked(
      { verses: [{ key: 1, html: '<hl-2>In</hl-2> <hl-2>the</hl-2><hl-1> </hl-1><hl-3>end</hl-3>' }] },
      'highlights',
    ),
    '<div><qv>1</qv><hl-2>In the</hl-2> <hl-3>end</hl-3></div>',
  ],
  [
    selected({ category: 'poems', verses: [{ key: 1, html: '<p>One<br>two</p>' }] }),
    '<div><qv>1</qv><p><p>One<br>two</p></p></div>',
  ],
])('quotes what the options ask for: %s', (quotation, expected) => {
  expect(body(quotation)).toBe(expected);
});

it.each([
  [ReferencePlace.without, 'TT'],
  [ReferencePlace.beforeEvery, '<qr>John 3</qr>T<qr>John 3</qr>T'],
  [ReferencePlace.before, '<qr>John 3<br>A Bible</qr>TT'],
  [ReferencePlace.after, 'TT<qr>John 3<br>A Bible</qr>'],
])('puts the reference at place %i', (place, expected) => {
  // Without annotations no verse block holds another div, so the short match turns each verse into
  // one T.
  const quotation = selected({ place, additions: ['A Bible'] }, 'reference');
  expect(body(quotation).replace(/<div>.*?<\/div>/g, 'T')).toBe(expected);
  // The link carries the additions at each place, even where no reference is shown.
  expect(quotation).toContain('data-link="1 43 3 - John 3<br>A Bible"');
});

// Bare quotation marks would end the link's attribute early. The 16 is the key of the one verse
// quoted.
it('finds a quotation again whose title holds quotation marks', () => {
  const quotation = selected({ reference: 'The "Word" & <i>more</i>', verses: [john.verses[0]] }, 'reference');
  expect(getNoteQuotations(`<br>${quotation}<br>`)).toEqual([
    { category: 'bible', reference: 'The "Word" & <i>more</i>:16' },
  ]);
});
