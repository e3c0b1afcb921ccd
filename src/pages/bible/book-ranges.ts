const books = (first: number, last: number) => Array.from({ length: last - first + 1 }, (_, at) => first + at);

export const oldTestament = books(1, 39);
export const newTestament = books(40, 66);

/** To which a search can be limited: a title's key, and universal numbers. "All" limits nothing. */
export const bibleBookRanges: readonly { code: string; books: readonly number[] }[] = [
  { code: 'ADVANCED_BOOK_RANGE_ALL', books: [] },
  { code: 'BIBLE_BOOK_RANGE_OLD_TESTAMENT', books: oldTestament },
  { code: 'BIBLE_BOOK_RANGE_NEW_TESTAMENT', books: newTestament },
  { code: 'BIBLE_BOOK_RANGE_LAW', books: books(1, 5) },
  { code: 'BIBLE_BOOK_RANGE_HISTORIC', books: books(6, 17) },
  { code: 'BIBLE_BOOK_RANGE_WISDOM', books: books(18, 22) },
  { code: 'BIBLE_BOOK_RANGE_PROPHETS', books: books(23, 39) },
  { code: 'BIBLE_BOOK_RANGE_MAJOR_PROPHETS', books: books(23, 27) },
  { code: 'BIBLE_BOOK_RANGE_MINOR_PROPHETS', books: books(28, 39) },
  { code: 'BIBLE_BOOK_RANGE_GOSPELS', books: books(40, 43) },
  { code: 'BIBLE_BOOK_RANGE_ALL_EPISTLES', books: books(45, 65) },
  { code: 'BIBLE_BOOK_RANGE_PAULINE_EPISTLES', books: books(45, 58) },
  { code: 'BIBLE_BOOK_RANGE_GENERAL_EPISTLES', books: books(59, 65) },
];
