import { expect, it } from 'vitest';
import type { BibleBook } from '../../../content/bible/bible-module';
import { filterPattern } from '../../../services/search-text';
import { testaments } from '../bible-books';
import { foundBooks, sortedBooks } from './book-listing';

const book = (number: number, title: string): BibleBook => ({ number, title, shortname: '', color: 0, chapters: 1 });
const books = [
  book(4, 'Numbers'),
  book(14, '2 Chronicles (Paralipomenon)'),
  book(39, 'Malachi'),
  book(40, '<i>St.</i> Matthew'),
  book(43, "John's Gospel"),
];
const numbers = (found: readonly BibleBook[]) => found.map(({ number }) => number);

it('keeps the Old Testament in front, whichever way its books are sorted', () => {
  const shelves = (mode: string) =>
    testaments(sortedBooks(books.toReversed(), mode)).map((part) => numbers(part.books));
  expect(shelves('numberAsc')).toEqual([
    [4, 14, 39],
    [40, 43],
  ]);
  expect(shelves('numberDesc')).toEqual([
    [39, 14, 4],
    [43, 40],
  ]);
  expect(testaments(books.slice(3))).toMatchObject([{ name: 'new' }]);
  // Some translations have numbers of their own.
  expect(testaments([{ ...book(50, 'Genesis'), universal: 1 }])).toMatchObject([{ name: 'old' }]);
});

it.each([
  ['4', true, [4, 14, 40, 43]],
  ['4', false, []],
  ['2', false, [14]],
  ['(', true, [14]],
  ['john’s', true, [43]],
  ['<i>', true, []],
  ['st. matt', true, [40]],
  ['numbers ', true, []],
])('finds books by %j, numbers shown: %j', (typed, numbersShown, found) => {
  expect(numbers(foundBooks(books, filterPattern(typed), numbersShown))).toEqual(found);
});

it('marks what it has found', () => {
  expect(foundBooks(books, filterPattern('4'), true)[0]).toMatchObject({
    numberVisible: '<hl-s>4</hl-s>',
    titleVisible: 'Numbers',
  });
});
