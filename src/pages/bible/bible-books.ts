import type { Cell } from '../../components/cell-grid';
import { plainText } from '../../components/inner-text';
import type { BibleBook } from '../../content/bible/bible-module';

const colours = ['red', 'yellow', 'green', 'blue', 'purple'];

export interface Testament {
  name: 'old' | 'new';
  /** Key of its name. */
  title: string;
  books: BibleBook[];
}

export const testamentOf = ({ number, universal = number }: BibleBook): 'old' | 'new' =>
  universal < 40 ? 'old' : 'new';

/** In the order of the books; a testament without any is left out. */
export function testaments(books: readonly BibleBook[]): Testament[] {
  const all: Testament[] = [
    { name: 'old', title: 'BIBLE_BOOK_RANGE_OLD_TESTAMENT', books: [] },
    { name: 'new', title: 'BIBLE_BOOK_RANGE_NEW_TESTAMENT', books: [] },
  ];
  for (const book of books) all[testamentOf(book) === 'old' ? 0 : 1].books.push(book);
  return all.filter(({ books }) => books.length);
}

/** The style class of a book's shading. */
export const bookColour = ({ color }: BibleBook): string => colours[color] ?? '';

export const bookCells = (books: readonly BibleBook[], shading: boolean): Cell[] =>
  books.map((book) => ({
    key: book.number,
    label: book.shortname,
    name: plainText(book.title),
    colour: shading && bookColour(book) ? `var(--book-${bookColour(book)})` : undefined,
  }));
