/** Neighbouring verses drawn together, in the order given: "3-5,7,9-10". A paragraph such as "12-13" counts as its first. */
export function verseRanges(verses: (number | string)[]): string {
  const ranges: (number | string)[][] = [];
  let before = NaN;
  for (const verse of verses) {
    const number = parseInt(String(verse));
    if (number - before <= 1) ranges.at(-1)!.push(verse);
    else ranges.push([verse]);
    before = number;
  }
  return ranges.map((range) => (range.length > 1 ? `${range[0]}-${range.at(-1)}` : range[0])).join(',');
}
