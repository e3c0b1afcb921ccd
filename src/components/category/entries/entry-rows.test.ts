import { expect, it } from 'vitest';
import { filterPattern } from '../../../services/search-text';
import { entryLines, foundLines, sortedLines } from './entry-rows';

const row = (number: number, language_code: string, title: string, more = {}) => ({
  number,
  language_code,
  title,
  audiourl: '',
  key: ['D', 'C'],
  writer_text: 'Ada Fernley',
  writer_music: 'Ada Fernley',
  ...more,
});
const songs = [
  row(2, 'de', 'Lampe', { new: true }),
  row(2, 'en', 'Lamp', { audiourl: 'lamp.mp3', new: true }),
  row(10, 'fr', 'Pain', { key: [], writer_music: 'Jonas Merle' }),
  row(10, 'pl', 'Chleb'),
  row(21, 'en', 'Amen &amp; <i>Again</i>'),
];
const shown = (lines: ReturnType<typeof entryLines>) =>
  lines.map(({ numberVisible, titleVisible, metaInfoVisible }) => [numberVisible, titleVisible, metaInfoVisible]);

it('gives each song one row, in the first of the own languages of its book that it has', () => {
  const lines = entryLines(songs, '', ['en', 'de']);
  expect(shown(lines)).toEqual([
    ['2', 'Lamp', 'D / Ada Fernley / DE, EN'],
    ['10', 'Pain', 'Ada Fernley / Jonas Merle / FR, PL'],
    ['21', 'Amen &amp; <i>Again</i>', 'D / Ada Fernley'],
  ]);
  expect(lines.map(({ audio }) => audio)).toEqual([true, false, false]);
  expect(shown(entryLines(songs, 'de', ['en', 'de']))).toEqual([['2', 'Lampe', 'D / Ada Fernley']]);
});

it('puts new songs first in every order, as long as they are marked', () => {
  const lines = entryLines(songs, '', ['en']);
  const order = (mode: string, newFirst: boolean) => sortedLines(lines, mode, newFirst).map(({ key }) => key);
  expect(order('numberDesc', true)).toEqual([2, 21, 10]);
  expect(order('numberDesc', false)).toEqual([21, 10, 2]);
  expect(order('titleAsc', false)).toEqual([21, 2, 10]);
});

it('finds songs by number, title and either writer, and leaves markup alone', () => {
  const lines = entryLines(songs, '', ['en']);
  const found = (typed: string) => shown(foundLines(lines, filterPattern(typed)));
  expect(found('merle')).toEqual([['10', 'Pain', 'Ada Fernley / Jonas <hl-s>Merle</hl-s> / FR, PL']]);
  expect(found('1').map(([number]) => number)).toEqual(['<hl-s>1</hl-s>0', '2<hl-s>1</hl-s>']);
  expect(found('amp').map(([, title]) => title)).toEqual(['L<hl-s>amp</hl-s>']);
  expect(found('.')).toEqual([]);
});
