/*
 * Checks when a note may take the place of another one without loss of text. holdsNote makes lines
 * of both notes, with formats as characters inside them, and seeks the lines of the second in the
 * first. The upper table compares markups of one text, the lower one notes of different content.
 */
import { expect, it } from 'vitest';
import { holdsNote } from './held-text';

/**
 * Titles are equal unless a row gives one, so the text decides.
 */
const note = (html: string, title = 'Sunday') => ({ category: 0, title, text: '', html });
const verses = '<div><qv>16</qv>For God</div><div><qv>17</qv>so</div>';
const quotation = `<q-b data-link="1 43 3 - John 3<br>A &amp; B">${verses}</q-b>`;

it.each([
  ['a caret', '<br>fi<span id="noteCaret"></span>rst<br>', '<br>first<br>', true],
  ['the break that a stored note begins and ends with', 'a<br>b', '<br>a<br>b<br>', true],
  ['lines in elements', '<div>a</div><div><br></div><div>b&nbsp;&gt;</div>', 'a<br><br>b\u00a0><br>', true],
  ['the breaks beside quotations', `a${quotation}${quotation}`, `a<br>${quotation}<br>${quotation}<br>`, true],
  ['a link as it was stored once', `<q-b>${verses}<ql>1 43 3 - John 3<br>A &amp; B</ql></q-b>`, quotation, true],
  ['formats in another order', '<b>a</b><b><i>b</i></b>', '<b>a<i>b</i></b>', true],
  ['a word', 'first', 'First', false],
  ['a colour', 'a<br>b', 'a<br><hl-1>b</hl-1>', false],
  ['a heading', 'a<br>b', '<h1>a</h1>b', false],
  ['the source of a quotation', quotation, quotation.replace('43', '44'), false],
])('knows a text in whichever markup it stands: %s', (_what, one, other, same) => {
  // One direction isn't enough: a plain b is found in the line with the coloured b, but not the
  // reverse.
  expect(holdsNote(note(one), note(other)) && holdsNote(note(other), note(one))).toBe(same);
});

// Each search begins where the last find ended. In the row with one Amen that word ends at 6 and b
// at 8, and no Amen follows. The line 'no' isn't found because 'nothing' goes on with a letter.
it.each([
  ['more lines', note('<br>a<br>new<br>b<br>'), note('a<br>b'), true],
  ['a number behind the title', note('a<br>b'), note('a', 'Sunday 1'), true],
  ['a line that goes on', note('God is good<br>b'), note('God is<br>b'), true],
  ['words that only begin so', note('nothing'), note('no'), false],
  ['the source of a quotation alone', note(quotation), note('John 3'), false],
  ['another title', note('a<br>b'), note('a', 'Easter'), false],
  ['another number', note('a', 'Psalm 1'), note('a', 'Psalm 2'), false],
  ['a line that was changed', note('a<br>c!'), note('a<br>b!'), false],
  ['another order', note('a<br>b'), note('b<br>a'), false],
  ['a line that is there only once', note('a<br>Amen<br>b'), note('a<br>Amen<br>b<br>Amen'), false],
  ['words without their colour', note('a<br>b<br>c'), note('a<br><hl-1>b</hl-1>'), false],
  ['nothing', note(''), note('a'), false],
  ['a text without markup', { ...note(''), text: 'a' }, { ...note(''), text: 'a <b' }, false],
])('tells whether a note holds all of another one: %s', (_what, one, other, holds) => {
  expect(holdsNote(one, other)).toBe(holds);
});
