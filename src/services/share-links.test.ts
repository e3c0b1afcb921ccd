/*
 * The first test sends an address through `sharePath` and back through `startTarget`, once per
 * category, so the two must agree on the order of fields and on which are numbers. The others give
 * `startTarget` fragments written by hand, including some it must turn down.
 */
import { expect, it } from 'vitest';
import type { CategoryKey, ContentParams } from './content-address';
import { sharePath, startTarget } from './share-links';

// The song's first verse has to carry the language of its params: the path leaves
// `songLanguageCode` out, and reading takes it from the first two letters of `de-1`.
it.each<[CategoryKey, ContentParams, (number | string)[]]>([
  ['bible', { bookNumber: 43, chapterNumber: 3 }, [16, 17]],
  ['message', { sermonDatetime: '65-1127B', sermonTranslationId: 5 }, ['12-14', '15']],
  ['kor', { sermonDatetime: '1999-05-02', sermonTranslationId: 5 }, ['12-14', '15']],
  ['songs', { songNumber: 25, songLanguageCode: 'de' }, ['de-1', 'en-2']],
  ['poems', { poemNumber: 4, poemLanguageCode: 'lt' }, [1, 2]],
])('a link to verses of %s opens them again', (category, params, verses) => {
  // The text is trimmed before encoding, so the outer spaces don't return. `encodeURI` leaves its
  // slash as it is, which works because the text is the last part and its pattern takes everything
  // that remains.
  const path = sharePath('de', category, 3, params, verses, ' (grace) / "Gnade" ');
  expect(startTarget(path)).toEqual({
    startSection: category,
    language: { code: 'de', always: false },
    readParams: { moduleId: 3, ...params, verseNumber: verses, searchQuery: '(grace) / "Gnade"' },
  });
});

// `16xyz` yields verse 16 because the link patterns have no end anchor. A link without verses
// matches none of them, and `bible/message-home` fails because the section must be repeated in the
// screen's name.
it.each([
  ['#/tabs/bible/bible-home/7', { startSection: 'bible', homeParams: { moduleId: 7 } }],
  [
    '#/tabs/poems/poems-read/2/14/de',
    { startSection: 'poems', readParams: { moduleId: 2, poemNumber: 14, poemLanguageCode: 'de' } },
  ],
  ['#/fr', { startSection: 'home', language: { code: 'fr', always: true } }],
  [
    '#/fr/updates/ios',
    {
      startSection: 'settings',
      language: { code: 'fr', always: true },
      downloadsParams: { mobileUpdates: 'ios' },
    },
  ],
  [
    '#/en/bible/3/43/3/16xyz',
    {
      startSection: 'bible',
      language: { code: 'en', always: false },
      readParams: { moduleId: 3, bookNumber: 43, chapterNumber: 3, verseNumber: [16] },
    },
  ],
  ['#/en/bible/3/43/3/', { startSection: '' }],
  ['#/tabs/bible/message-home/7', { startSection: '' }],
  ['#/EN', { startSection: '' }],
  ['', { startSection: '' }],
])('reads %j', (fragment, target) => {
  expect(startTarget(fragment)).toEqual(target);
});

it('opens the passage of a link whose text is cut in the middle of a character', () => {
  // `%C3` alone is half of a two-byte character, so `decodeURI` throws. The search text is then
  // dropped and the passage kept.
  expect(startTarget('#/de/bible/3/43/3/16/Gr%C3').readParams).toEqual({
    moduleId: 3,
    bookNumber: 43,
    chapterNumber: 3,
    verseNumber: [16],
  });
});
