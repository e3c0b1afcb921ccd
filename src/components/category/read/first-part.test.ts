/*
 * Checks which slice of a text is drawn first, as a from index and an exclusive to index, always
 * with a window of 30 lines.
 */
import { expect, it } from 'vitest';
import { firstPart } from './first-part';

const verses = (count: number, length: number) => Array.from({ length: count }, () => 'x'.repeat(length));

// Verses of 70 characters take one line each: at 100, thirty more follow up to 131, and ten lines
// above give 90. With 36 verses, 31 times 1.5 exceeds 36, so nothing is split off.
it.each<{ name: string; texts: string[]; at: number; part?: [number, number] }>([
  { name: 'the start of a psalm', texts: verses(176, 70), at: 0, part: [0, 31] },
  { name: 'the middle, with what stands behind the bars', texts: verses(176, 70), at: 100, part: [90, 131] },
  { name: 'the end, with a whole window before it', texts: verses(176, 70), at: 175, part: [145, 176] },
  { name: 'long paragraphs, of which few fill a window', texts: verses(400, 800), at: 0, part: [0, 4] },
  { name: 'empty verses, which have a line, too', texts: verses(90, 0), at: 0, part: [0, 31] },
  { name: 'nothing apart of a short text', texts: verses(36, 70), at: 0, part: undefined },
  { name: 'a text without verses', texts: [], at: 0, part: undefined },
])('first draws $name', ({ texts, at, part }) => {
  expect(firstPart(texts, at, 30)).toEqual(part);
});
