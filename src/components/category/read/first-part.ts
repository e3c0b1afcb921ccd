/** No line of text holds more characters. */
const widest = 80;

/**
 * The verses to draw before the rest of a long text: enough of them to fill a window of so many lines with the given one
 * at its top, or at the text's end. Nothing when the rest is too short to be worth a second step.
 */
export function firstPart(
  texts: readonly string[],
  at: number,
  windowLines: number,
): [from: number, to: number] | undefined {
  const lines = (index: number) => Math.ceil(texts[index].length / widest) || 1;
  let to = Math.min(at + 1, texts.length);
  let left = windowLines;
  for (; left > 0 && to < texts.length; to++) left -= lines(to);
  let from = at;
  // Some lines stand above the one at the top, behind the bars.
  for (left = Math.max(left, 10); left > 0 && from > 0; from--) left -= lines(from - 1);
  return (to - from) * 1.5 < texts.length ? [from, to] : undefined;
}
