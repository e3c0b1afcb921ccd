import type { BibleBook } from '../../../content/bible/bible-module';
import { markHits } from '../../../services/search-text';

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
