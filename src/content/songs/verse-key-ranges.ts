/** Verses such as "en-3", in the order given: "en-1-3,5,de-1-2". */
export function verseKeyRanges(keys: string[]): string {
  const ranges: { language: string; first: number; last: number }[] = [];
  for (const key of keys) {
    const [language, index] = key.split('-');
    const range = ranges.at(-1);
    if (range?.language === language && Number(index) === range.last + 1) range.last++;
    else ranges.push({ language, first: Number(index), last: Number(index) });
  }
  const texts = ranges.map(({ language, first, last }, at) => {
    const prefix = language === ranges[at - 1]?.language ? '' : `${language}-`;
    return prefix + (last === first ? first : `${first}-${last}`);
  });
  return texts.join(',');
}
