import type { BibleBook } from '../../../content/bible/bible-module';
import { markHits } from '../../../services/search-text';
import { testamentOf } from '../bible-books';

/** The Old Testament comes first either way. */
export function sortedBooks(books: readonly BibleBook[], mode: string): BibleBook[] {
  const direction = mode === 'numberDesc' ? -1 : 1;
  const testament = (book: BibleBook) => (testamentOf(book) === 'old' ? 0 : 1);
  return books.toSorted((a, b) => testament(a) - testament(b) || direction * (a.number - b.number));
}

/** A book that the filter has found, with the matches marked. */
export interface BookHit extends BibleBook {
  numberVisible: string;
  titleVisible: string;
}

/** By title, and by number while numbers are shown. */
export const foundBooks = (books: readonly BibleBook[], pattern: RegExp, numbersShown: boolean): BookHit[] =>
  books.flatMap((book) => {
    const number = String(book.number);
    const numberVisible = numbersShown ? markHits(number, pattern) : number;
    const titleVisible = markHits(book.title, pattern);
    return numberVisible === number && titleVisible === book.title ? [] : [{ ...book, numberVisible, titleVisible }];
  });
