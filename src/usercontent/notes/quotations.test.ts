/*
 * Builds quotations with `noteQuotation`, puts them into notes and checks what is read back: the
 * references of their verses, the pieces around them, the place for a new one, the text to search
 * and the links to store. Damaged and edited markup is covered too.
 */
import { expect, it } from 'vitest';
import {
  getNoteQuotations,
  getNotesContentExcerptsAndQuotations,
  noteQuotation,
  notePlainText,
  quotationActions,
  withPlainLinks,
  withQuotation,
} from './quotations';

const verses = (...labels: string[]) => labels.map((label) => `<div><qv>${label}</qv><p>Text</p></div>`).join('');
const bible = (reference: string, ...labels: string[]) =>
  noteQuotation('bible', [1, 43, 3], reference, verses(...labels));
const q1 = bible('John 3', '16');
const q2 = noteQuotation('songs', [7, 12], 'Song 12', verses('en-3', 'en-4'));

// Labels one apart join in a run, and in the Bible falling ones do too, as "5" and "3" show. A
// label that is no number stands alone and ends the run before it. In a message the leading number
// counts: "12-14" is 12, and 15, being 3 more, starts a new run. Songs repeat the language only
// when it changes.
it.each([
  [bible('John 3', '16'), 'John 3:16'],
  [bible('John 3', '1', '2', '3', '5', '7', '8'), 'John 3:1-3,5,7-8'],
  [bible('John 3', '5', '3'), 'John 3:5-3'],
  [bible('John 3', '1', ' 2 ', 'two', '3'), 'John 3:1-2,two,3'],
  [bible('John 3'.concat('<br>', 'The "Word" & more')), 'John 3<br>The "Word" & more:'],
  [noteQuotation('message', [2, '65-1127B', 4], 'A - B', verses('12-14', '15')), 'A - B #12,15'],
  [noteQuotation('songs', [7, 12], 'Song', verses('en-1', 'en-2', 'en-3', 'en-5')), 'Song en-1-3,5'],
  [noteQuotation('songs', [7, 12], 'Song', verses('en-1', 'en-2', 'de-1')), 'Song en-1-2,de-1'],
  [noteQuotation('songs', [7, 12], 'Song', verses('en-1', 'de-2', 'de-4')), 'Song en-1,de-2,4'],
  ['<q-b data-link="1 43 3 - The "Word""><qv>1</qv></q-b>', 'The "Word":1'],
  ['<q-p data-link="1 4 de - A &lt;br&gt; B"><qr><qv>1</qv>A</qr></q-p>', 'A <br> B #1'],
])('names the verses of %s', (quotation, reference) => {
  // The editor's buttons stand inside the quotation and must not change its reference.
  const edited = quotation.replace('</q-', `${quotationActions}</q-`);
  expect(getNoteQuotations(`<br>${edited}<br>`).map((entry) => entry.reference)).toEqual([reference]);
});

it('cuts a note into pieces that make the whole again', () => {
  const html = `<br>${q1}<br>${q2}<br>`;
  const { content, quotations } = getNotesContentExcerptsAndQuotations(html);
  expect(content.map((piece) => piece.html)).toEqual(['<br>', `${q1}<br>`, '', `${q2}<br>`]);
  // Nothing lies between the first quotation's line break and the second quotation, so this piece
  // is empty and ends one before its start.
  expect(content[2].end).toBe(content[2].start - 1);
  expect(quotations).toEqual([1, 3]);
  expect(getNotesContentExcerptsAndQuotations('<br>text')).toEqual({ content: [], quotations: [] });
});

it('passes over what only looks like a quotation, and keeps it', () => {
  // Passed over are a link in an element, an empty body and a quotation without its closing tag.
  const html = `<q-b>old<ql>1 43 3 - John</ql></q-b><q-b data-link="1 - x"></q-b>text${q1}<q-m data-link="1 - never closed">`;
  const { content, quotations } = getNotesContentExcerptsAndQuotations(html);
  expect(quotations.map((position) => content[position].html)).toEqual([q1]);
  expect(content.map((piece) => piece.html).join('')).toBe(html);
});

// Positions -1 and 5 name no quotation, so the new one goes to the end.
it.each([
  ['', -1, `<br>NEW<br>`],
  [`<br>${q1}<br>${q2}<br>`, -1, `<br>${q1}<br>${q2}<br>NEW<br>`],
  [`<br>${q1}<br>${q2}<br>`, 0, `<br>${q1}<br>NEW<br>${q2}<br>`],
  [`${q1}text`, 0, `${q1}NEW<br>text`],
  [`<br>${q1}<br>`, 5, `<br>${q1}<br>NEW<br>`],
])('adds a quotation to %s at %i', (html, position, expected) => {
  expect(withQuotation(html, position, 'NEW')).toBe(expected);
});

// Verse numbers go, and their blocks are parted by blanks. An unknown reference stays as written,
// and a number beyond Unicode becomes U+FFFD.
it.each([
  [`<div><qv>1</qv><p>In the</p></div><div><qv>2</qv><p>beginning</p></div>`, 'In the beginning '],
  ['<h1>Title</h1>one<br>two<div>three</div>', 'Title one two three'],
  [
    'a &lt; b &amp;amp; Gr&ouml;&#223;e &#x1F600; &unknown; &#99999999;\r\n\r\nc < d',
    'a < b &amp; Größe 😀 &unknown; \ufffd c < d',
  ],
  ['<q-b data-link="1 43 3 - John 3<br>A > B"><qr>John 3</qr></q-b><!-- <b> -->end', 'John 3 end'],
  ['<q-b data-link="1 43 3 - 5" nails">text</q-b> more', 'text more'],
])('takes the text of %s', (html, text) => {
  expect(notePlainText(html)).toBe(text);
});

it('stores links as they were written, however the browser gives them back', () => {
  const link = 'data-link="1 43 3 - John 3&lt;br&gt;A &amp; &quot;B&quot;"';
  expect(withPlainLinks(`a &lt; b<q-b ${link}>c &lt; d</q-b>`)).toBe(
    'a &lt; b<q-b data-link="1 43 3 - John 3<br>A &amp; &quot;B&quot;">c &lt; d</q-b>',
  );
});
