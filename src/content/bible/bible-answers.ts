/*
 * Answers a path of up to four numbers, module, book, chapter and verse, from the installed
 * Bibles. The count of numbers decides what is asked about, and the keys of the query choose the
 * question; where several keys are present, the first one tested wins. Places, translations and
 * parallels pass through bibleWire on their way out. A path that fits no case, or a module that
 * isn't listed, gives undefined.
 */
import { answerHistory, answerSearch } from '../answers';
import type { BibleFile } from './bible-file';
import { bibleWire, type TSKBase } from './bible-module';
import type { WireParallel } from './bible-online';
import type { InstalledBibles } from './bible-sources';

/**
 * What the reader API answers for a path below "bible/", from installed files: a JSON value, or undefined where there
 * is none.
 */
export async function answerBible(
  bibles: InstalledBibles,
  references: () => Promise<TSKBase>,
  path: string,
  query: URLSearchParams,
): Promise<unknown> {
  // "/3/40/" becomes [3, 40]. Without the filter, the empty parts around the slashes would turn
  // into the number 0.
  const place = path.split('/').filter(Boolean).map(Number);
  // Words become NaN and are refused here. An empty path passes, as every holds for an empty
  // array, and gets the list of modules below.
  if (!place.every((number) => Number.isSafeInteger(number) && number >= 0)) return undefined;
  const [id, book, chapter, verse] = place;
  if (!place.length) {
    return query.has('history') ? answerHistory(bibles, query) : bibles.getModules();
  }
  // Keeps getModule from being called with an id that isn't installed.
  if (!(await bibles.getModules()).some((module) => module.id === id)) return undefined;
  const bible = await bibles.getModule(id);
  if (place.length === 1) {
    if (query.has('search')) return answerSearch(bible, bibleWire, query, numbers(query.get('books')));
    return query.has('range') ? bible.getBookRange(numbers(query.get('range'))) : bible.getBooks();
  }
  if (place.length === 2) {
    if (query.has('universal')) return bible.getUniversalBookNumber(book);
    return query.has('read') ? bible.getReadContentParams({ bookNumber: book }) : bible.getChapters(book);
  }
  if (place.length === 3) return answerChapter(bible, book, chapter, query);
  if (place.length > 4) return undefined;
  if (query.has('translations')) {
    return (await bibles.getVerseTranslations(id, book, chapter, verse)).map(bibleWire.toWire);
  }
  if (query.has('previous')) return answerPlace(await bible.getPreviousVerse(book, chapter, verse));
  if (query.has('next')) return answerPlace(await bible.getNextVerse(book, chapter, verse));
  // The references come as a function, so they are fetched only when parallels are asked for.
  return query.has('parallels') ? answerParallels(bible, await references(), book, chapter, verse) : undefined;
}

async function answerChapter(bible: BibleFile, bookNumber: number, chapterNumber: number, query: URLSearchParams) {
  const place = { bookNumber, chapterNumber };
  if (query.has('numbers')) return bible.getVersesNumbers(bookNumber, chapterNumber);
  if (query.has('previous')) return answerPlace(await bible.getPreviousChapter(place));
  if (query.has('next')) return answerPlace(await bible.getNextChapter(place));
  if (query.has('translation')) return answerPlace(await bible.getChapterTranslation(place));
  // The pairs become a plain object for JSON, with the verse numbers as string keys.
  return Object.fromEntries(
    await (query.has('superscripts') ? bible.getVersesSuperscripts(place) : bible.getVerses(place)),
  );
}

async function answerParallels(bible: BibleFile, references: TSKBase, ...place: [number, number, number]) {
  const parallels = await bible.getVerseParallels(references, ...place);
  return parallels.map(({ verseNumber, ...rest }) => {
    // "3-5" gives start 3 and end 5; a single "3" has no second part, so it ends where it starts.
    const [first, last] = numbers(String(verseNumber), '-');
    return { ...bibleWire.toWire(rest), verse_start: first, verse_end: last ?? first } as WireParallel;
  });
}

/**
 * False is handed on as it is, which keeps "no such place" apart from the undefined of a path
 * without an answer.
 */
const answerPlace = (place: object | false) => place && bibleWire.toWire(place);
/**
 * An absent or empty text gives no numbers; splitting an empty one would yield a single 0.
 */
const numbers = (text: string | null, separator = ',') => (text ? text.split(separator).map(Number) : []);
