import { isTag, type Mark, markupParts, type Stretch, withMarks } from '../../../services/mark-text';

const highlightTag = /^<(\/?)hl-(\d+)>$/i;

/** Gives a stretch of a verse a colour, or with -1 takes its colours away. Gives the form in which a highlight is stored. */
export function highlighted(
  html: string,
  { start, end }: Stretch,
  colour: number,
): { text: string; indexes: number[] } {
  const { bare, characters, colours } = withoutHighlights(html);
  for (let i = start; i < Math.min(end, colours.length); i++) colours[i] = colour;
  const marks = runs(characters, colours);
  return {
    text: withMarks(bare, marks),
    indexes: [...new Set(marks.map((mark) => Number(mark.tag.slice(3))))].sort((a, b) => a - b),
  };
}

/** Takes the highlight elements out, and tells the colour of every character; -1 for none. */
function withoutHighlights(html: string) {
  const characters: string[] = [];
  const colours: number[] = [];
  const open: number[] = [];
  const bare: string[] = [];
  for (const part of markupParts(html)) {
    const highlight = highlightTag.exec(part);
    if (highlight) {
      if (highlight[1]) open.pop();
      else open.push(Number(highlight[2]));
      continue;
    }
    bare.push(part);
    if (isTag(part)) continue;
    characters.push(part);
    colours.push(open.at(-1) ?? -1);
  }
  return { bare, characters, colours };
}

/** One mark for neighbouring characters of a colour; blanks between two of them belong to both, blanks alone to none. */
function runs(characters: string[], colours: number[]): Mark[] {
  const marks: Mark[] = [];
  const isBlank = (start: number, end: number) => !characters.slice(start, end).join('').trim();
  for (let start = 0, end = 0; start < colours.length; start = end) {
    while (end < colours.length && colours[end] === colours[start]) end++;
    if (colours[start] < 0 || isBlank(start, end)) continue;
    const tag = `hl-${colours[start]}`;
    const last = marks.at(-1);
    if (last?.tag === tag && isBlank(last.end, start)) last.end = end;
    else marks.push({ start, end, tag });
  }
  return marks;
}
