/** Verses such as "en-3", in the order given: "en-1-3,5,de-1-2". */
export function verseKeyRanges(keys: string[]): string {
  const verses = keys.map((key) => {
    const [language, index] = key.split('-');
    return { language, index: Number(index) };
  });
  const ranges: (typeof verses)[] = [];
  for (const [at, verse] of verses.entries()) {
    const step = at ? verse.index - verses[at - 1].index : undefined;
    if (step === 0 || step === 1) ranges.at(-1)!.push(verse);
    else ranges.push([verse]);
  }
  let language: string | undefined;
  const texts = ranges.map((range) => {
    const first = range[0];
    const last = range.at(-1)!;
    const prefix = first.language === language ? '' : `${first.language}-`;
    language = last.language;
    return prefix + (last.index === first.index ? first.index : `${first.index}-${last.index}`);
  });
  return texts.join(',');
}
