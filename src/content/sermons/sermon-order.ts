import type { SermonSearchResult } from './sermon-module';

/** Of a range such as "12-14"; of other paragraphs nothing. */
const lastOfRange = (paragraph: string): number => Number(/^\d+-(\d+)$/.exec(paragraph)?.[1] ?? NaN);

/** By the first number: 12, then ranges such as "12-13" and "12-14", then others such as "12a". */
export function compareParagraphs(one: string, other: string): number {
  const difference = parseInt(one) - parseInt(other) || lastOfRange(one) - lastOfRange(other);
  return difference || compareTexts(one, other);
}

/** The texts by paragraph. Files and servers may give the number of a single one as a number. */
export function inReadingOrder(paragraphs: { number: number | string; text: string }[]): Map<string, string> {
  const texts = paragraphs.map(({ number, text }): [string, string] => [String(number), text]);
  return new Map(texts.sort(([one], [other]) => compareParagraphs(one, other)));
}

export type DateOrder = (one: string, other: string) => number;

export const comparePlaces =
  (compareDates: DateOrder) =>
  (one: SermonSearchResult, other: SermonSearchResult): number =>
    compareDates(one.sermonDatetime, other.sermonDatetime) ||
    one.sermonTranslationId - other.sermonTranslationId ||
    compareParagraphs(one.verseNumber, other.verseNumber);

export const compareTexts: DateOrder = (one, other) => (one < other ? -1 : one > other ? 1 : 0);

/** The letters behind a day such as "65-1127", in the order of the day; one without a letter stands with the first. */
const partsOfDay = 'SMBAEX';

/** Of date codes such as "65-1127B". */
export const compareDaysAndParts: DateOrder = (one, other) => {
  const day = one.slice(0, 7);
  if (other.startsWith(day) && /^\d\d-\d{4}$/.test(day)) {
    const difference = partOfDay(one) - partOfDay(other);
    if (difference) return difference;
  }
  return compareTexts(one, other);
};

function partOfDay(datetime: string): number {
  const letter = datetime.charAt(7);
  return /[A-Z]/.test(letter) ? partsOfDay.indexOf(letter) : 0;
}

/** Of a date code that begins with one: two digits stand for a year of the 1900s. */
export function sermonYear(datetime: string): number | undefined {
  const [, year] = /^(\d\d|\d{4})-/.exec(datetime) ?? [];
  return year === undefined ? undefined : Number(year.length === 2 ? `19${year}` : year);
}
