import type { SermonSearchResult } from './sermon-module';

/** A paragraph is a number, or a range such as "12-14", which stands behind its first one. */
export function compareParagraphs(one: string, other: string): number {
  const [first, last] = one.split('-').map((number) => parseInt(number));
  const [otherFirst, otherLast] = other.split('-').map((number) => parseInt(number));
  const difference = first - otherFirst || (last ?? 0) - (otherLast ?? 0);
  return difference || (one < other ? -1 : one > other ? 1 : 0);
}

/** The texts by paragraph. Files and servers may give the number of a single one as a number. */
export function inReadingOrder(paragraphs: { number: number | string; text: string }[]): Map<string, string> {
  const texts = paragraphs.map(({ number, text }): [string, string] => [String(number), text]);
  return new Map(texts.sort(([one], [other]) => compareParagraphs(one, other)));
}

export const comparePlaces = (one: SermonSearchResult, other: SermonSearchResult): number =>
  compareDates(one.sermonDatetime, other.sermonDatetime) ||
  one.sermonTranslationId - other.sermonTranslationId ||
  compareParagraphs(one.verseNumber, other.verseNumber);

/** The letters behind a day such as "65-1127", in the order of the day; one without a letter stands with the first. */
const partsOfDay = 'SMBAEX';

function compareDates(one: string, other: string): number {
  if (one === other) return 0;
  const day = one.slice(0, 7);
  if (other.startsWith(day) && /^\d\d-\d{4}$/.test(day)) {
    const difference = partOfDay(one) - partOfDay(other);
    if (difference) return difference;
  }
  return one < other ? -1 : 1;
}

function partOfDay(datetime: string): number {
  const letter = datetime.charAt(7);
  return /[A-Z]/.test(letter) ? partsOfDay.indexOf(letter) : 0;
}

/** Of a date code that begins with one: two digits stand for a year of the 1900s. */
export function sermonYear(datetime: string): number | undefined {
  const [, year] = /^(\d\d|\d{4})-/.exec(datetime) ?? [];
  return year === undefined ? undefined : Number(year.length === 2 ? `19${year}` : year);
}
