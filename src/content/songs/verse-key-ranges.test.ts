import { expect, it } from 'vitest';
import { verseKeyRanges } from './verse-key-ranges';

it.each([
  [['en-1', 'en-2', 'en-3', 'de-1', 'de-2'], 'en-1-3,de-1-2'],
  [['en-1', 'en-3'], 'en-1,3'],
  [['en-2', 'en-3', 'de-2'], 'en-2-3,de-2'],
  [['de-1', 'en-1', 'en-2', 'en-3', 'en-5'], 'de-1,en-1-3,5'],
  [['en-1', 'de-2', 'de-4'], 'en-1,de-2,4'],
  [[], ''],
])('writes the verses %j as "%s"', (keys, ranges) => expect(verseKeyRanges(keys)).toBe(ranges));
