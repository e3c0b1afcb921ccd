/*
 * Gives quotationSource the tag, link and verse labels of a quotation and checks the address it
 * reads from them, or that it finds none.
 */
import { expect, it } from 'vitest';
import { quotationSource } from './quotation-source';

// Only the first label counts: "de-3" before "en-1" gives verse 3 in "de".
it.each([
  ['q-b', '1 43 3 - John 3 - A', ['16', '17'], ['bible', 1, { bookNumber: 43, chapterNumber: 3, verseNumber: 16 }]],
  [
    'q-m',
    '2 65-1127B 1 - Title',
    ['12-14'],
    ['message', 2, { sermonDatetime: '65-1127B', sermonTranslationId: 1, verseNumber: '12-14' }],
  ],
  ['q-k', '2 1965-1127 1 - Title', [], ['kor', 2, { sermonDatetime: '1965-1127', sermonTranslationId: 1 }]],
  ['q-s', '3 7 - Title', ['de-3', 'en-1'], ['songs', 3, { songNumber: 7, songLanguageCode: 'de', verseNumber: 3 }]],
  ['q-p', '4 7 en - Title', ['2'], ['poems', 4, { poemNumber: 7, poemLanguageCode: 'en', verseNumber: 2 }]],
] as const)('finds the source of %s "%s"', (tag, link, labels, [category, moduleId, params]) => {
  expect(quotationSource(tag, link, [...labels])).toEqual({ category, moduleId, params });
});

// The song fails for want of a label, as its link doesn't tell the language.
it.each([
  ['q-x', '1 43 3 - John 3', ['16']],
  ['q-b', '1 ../43 3 - John 3', ['16']],
  ['q-b', 'John 3', ['16']],
  ['q-s', '3 7 - Title', []],
])('finds none for %s "%s"', (tag, link, labels) => {
  expect(quotationSource(tag, link, labels)).toBeUndefined();
});
