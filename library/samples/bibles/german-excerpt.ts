import { fileURLToPath } from 'node:url';
import { bookColor } from './bible-books';
import { writeBible, type BibleText } from './bible-module';
import type { SampleModule } from '../sample-module';
import { readLines, type Edition } from '../source-text';

const source = fileURLToPath(new URL('german-excerpt.txt', import.meta.url));

export const germanExcerpt: SampleModule = {
  category: 'bible',
  id: 3,
  about: { title: 'Beispielbibel (Auszug)', shortname: 'BSP', language: 'de', default_for: 'de' },
  inputs: [source],
  write: ({ module }, edition) => writeBible(module, excerpt(edition)),
};

/**
 * The common numbers of the 66 books in this translation's own order: first that of the Hebrew Bible (Law, Prophets,
 * Writings), then that of the old Greek manuscripts, where the general letters follow Acts.
 */
const order = [
  ...[1, 2, 3, 4, 5, 6, 7, 9, 10, 11, 12, 23, 24, 26, 28, 29, 30, 31, 32, 33, 34, 35, 36, 37, 38, 39],
  ...[19, 18, 20, 8, 22, 21, 25, 17, 27, 15, 16, 13, 14],
  ...[40, 41, 42, 43, 44, 59, 60, 61, 62, 63, 64, 65, 45, 46, 47, 48, 49, 50, 51, 52, 53, 54, 55, 56, 57, 58, 66],
];

const books: Record<string, [universal: number, shortname: string]> = {
  '1. Mose': [1, '1 Mo'],
  Psalmen: [19, 'Ps'],
  Markus: [41, 'Mk'],
  Johannes: [43, 'Joh'],
  Judas: [65, 'Jud'],
  Römer: [45, 'Röm'],
  Philemon: [57, 'Phlm'],
};

const ownNumber = (universal: number): number => order.indexOf(universal) + 1;

/** In the source "== " begins a chapter, "-- " is a heading, and every other line a verse behind its number. */
function excerpt(edition: Edition): BibleText {
  const verses: BibleText['verses'] = [];
  const superscripts: BibleText['superscripts'] = [];
  let book = 0;
  let chapter = 0;
  let heading = '';
  for (const line of readLines(source, edition).filter(Boolean)) {
    const [, mark, title, number] = /^(==|--|\d+) (.+?)(?: (\d+))?$/.exec(line)!;
    if (mark === '==') [book, chapter] = [ownNumber(books[title][0]), Number(number)];
    else if (mark === '--') heading = line.slice(3);
    else {
      if (heading) superscripts.push([book, chapter, Number(mark), heading]);
      heading = '';
      verses.push([book, chapter, Number(mark), line.slice(mark.length + 1)]);
    }
  }
  return {
    books: Object.entries(books).map(([title, [universal, shortname]]) => ({
      number: ownNumber(universal),
      title,
      shortname,
      color: bookColor(universal),
    })),
    verses,
    superscripts,
    otherNumbers: order
      .map((universal, i): [number, number] => [i + 1, universal])
      .filter(([own, other]) => own !== other),
  };
}
