import { noBook, type BibleBook } from '../../content/bible/bible-module';

interface BookRange {
  /** Key of its title. */
  code: string;
  /** The first and the last one, by universal numbers; the whole Bible has none. */
  books?: readonly [first: number, last: number];
}

/** To which a search can be limited. */
export const bibleBookRanges: readonly BookRange[] = [
  { code: 'ADVANCED_BOOK_RANGE_ALL' },
  { code: 'BIBLE_BOOK_RANGE_OLD_TESTAMENT', books: [1, 39] },
  { code: 'BIBLE_BOOK_RANGE_NEW_TESTAMENT', books: [40, 66] },
  { code: 'BIBLE_BOOK_RANGE_LAW', books: [1, 5] },
  { code: 'BIBLE_BOOK_RANGE_HISTORIC', books: [6, 17] },
  { code: 'BIBLE_BOOK_RANGE_WISDOM', books: [18, 22] },
  { code: 'BIBLE_BOOK_RANGE_PROPHETS', books: [23, 39] },
  { code: 'BIBLE_BOOK_RANGE_MAJOR_PROPHETS', books: [23, 27] },
  { code: 'BIBLE_BOOK_RANGE_MINOR_PROPHETS', books: [28, 39] },
  { code: 'BIBLE_BOOK_RANGE_GOSPELS', books: [40, 43] },
  { code: 'BIBLE_BOOK_RANGE_ALL_EPISTLES', books: [45, 65] },
  { code: 'BIBLE_BOOK_RANGE_PAULINE_EPISTLES', books: [45, 58] },
  { code: 'BIBLE_BOOK_RANGE_GENERAL_EPISTLES', books: [59, 65] },
];

/** A module's own numbers of a range's books. An empty list would limit nothing. */
export function booksIn({ books: range }: BookRange, books: readonly BibleBook[]): number[] {
  if (!range) return [];
  const within = books.filter(({ number, universal = number }) => universal >= range[0] && universal <= range[1]);
  return within.length ? within.map(({ number }) => number) : [noBook];
}
