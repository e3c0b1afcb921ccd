/** A stretch of the text between the tags of a markup. Characters are counted as browsers count them; a reference is one. */
export interface Stretch {
  start: number;
  end: number;
}

export interface Mark extends Stretch {
  /** Name of the element that wraps the stretch. */
  tag: string;
}

declare const clean: unique symbol;
/** Markup without active content, for browsers that belong to others. `cleanMarkup` gives it. */
export type CleanMarkup = string & { readonly [clean]: true };

/** Plain text, such as a title that the user typed, where markup is shown. */
export const asMarkup = (text: string): string => text.replaceAll('&', '&amp;').replaceAll('<', '&lt;');

const part = /<\/?[a-z][^\s>/]*(?:"[^"]*"|'[^']*'|[^"'>])*>|&#?\w+;|[^<&]|[<&]/gi;

/** The tags and the single characters of a markup. */
export const markupParts = (html: string): string[] => html.match(part) ?? [];

export const isTag = (part: string): boolean => part.length > 1 && part.startsWith('<');

/** Wraps the marks, given in their order, in elements that close before every tag and open again behind it. */
export function withMarks(parts: string[], marks: Mark[]): string {
  const html: string[] = [];
  let position = 0;
  let next = 0;
  let open = '';
  const turn = (tag: string) => {
    if (tag === open) return;
    if (open) html.push(`</${open}>`);
    if (tag) html.push(`<${tag}>`);
    open = tag;
  };
  for (const part of parts) {
    if (isTag(part)) {
      turn('');
    } else {
      while (next < marks.length && marks[next].end <= position) next++;
      // Marks that touch are elements of their own.
      if (marks[next]?.start === position) turn('');
      turn(marks[next]?.start <= position ? marks[next].tag : '');
      position++;
    }
    html.push(part);
  }
  turn('');
  return html.join('');
}
