/*
 * Walks the parsed markup of a foreign clipboard once, from top to bottom, and makes a flat list
 * of line nodes, with linked quotations between them. On the way down, a Place carries the
 * formats, heading and blank handling that apply to the text below. Text gathers as pieces of one
 * open line, until a block, a break or a typed line end closes it. Styles are read from
 * "data-style", so they must have been renamed before.
 */
import type { Mark, Node } from 'prosemirror-model';
import { highlightTags } from '../../../../services/highlight-colours';
import { blocks, withoutText } from './read-note';
import { quotations, quotationTags, schema } from './schema';

const foreignBlocks = new Set(
  (
    'address article aside blockquote body center dd details div dl dt fieldset figcaption figure footer form ' +
    'h1 h2 h3 h4 h5 h6 header hr li main nav ol p pre section summary table tbody td tfoot th thead tr ul'
  ).split(' '),
);
const isBlock = (tag: string) => foreignBlocks.has(tag) || quotationTags.has(tag);
const formats = new Map([
  ...['b', 'i', 'u', 's', 'c', ...highlightTags].map((tag) => [tag, tag] as const),
  ...([
    ['strong', 'b'],
    ['em', 'i'],
    ['ins', 'u'],
    ['del', 's'],
    ['strike', 's'],
  ] as const),
]);
/** Word processors write their formats as styles, several of them at one element. */
const styles = [
  { tag: 'b', on: /(?<![\w-])font-weight:\s*(bold|[6-9]\d\d)/, off: /(?<![\w-])font-weight:\s*(normal|[1-5]00)/ },
  { tag: 'i', on: /(?<![\w-])font-style:\s*(italic|oblique)/, off: /(?<![\w-])font-style:\s*normal/ },
  { tag: 'u', on: /text-decoration[\w-]*:[^;]*underline/ },
  { tag: 's', on: /text-decoration[\w-]*:[^;]*line-through/ },
];

/** In what a piece of text stands. */
interface Place {
  marks: readonly Mark[];
  heading?: boolean;
  /** Blanks and line ends count. */
  asTyped?: boolean;
  /** In the row of a table, the cells stand beside each other. */
  inRow?: boolean;
}

/**
 * Styles come after the tag and win over it: a "b" with "font-weight: normal" sets b to true, then
 * to false, which also takes away a bold from further out.
 */
function within(element: Element, place: Place): Place {
  const { localName: tag } = element;
  const style = element.getAttribute('data-style') ?? '';
  const wanted = new Map<string, boolean>();
  const format = formats.get(tag);
  if (format) wanted.set(format, true);
  for (const { tag, on, off } of styles) {
    if (on.test(style)) wanted.set(tag, true);
    else if (off?.test(style)) wanted.set(tag, false);
  }
  let { marks } = place;
  for (const [tag, on] of wanted) {
    // Format marks don't exclude each other in the schema, so an equal tag has to go first,
    // whether it is then added or switched off.
    marks = marks.filter(({ attrs }) => attrs['tag'] !== tag);
    if (on) marks = schema.mark('format', { tag }).addToSet(marks);
  }
  // A value like "normal" ends the typed blanks even inside a "pre"; without a value the outer
  // setting holds.
  const space = /(?<![\w-])white-space(?:-collapse)?:\s*([\w-]+)/.exec(style)?.[1];
  return {
    marks,
    heading: place.heading || /^h[1-6]$/.test(tag),
    asTyped: space ? /^(pre|break)/.test(space) : place.asTyped || tag === 'pre',
    inRow: place.inRow || (tag === 'tr' && isRow(element)),
  };
}

/** Some mails are laid out in tables: their cells hold whole texts. */
const isRow = (row: Element): boolean =>
  [...row.children].every((cell) => cell.querySelectorAll([...foreignBlocks, 'br'].join()).length < 2);

class PastedText {
  readonly lines: Node[] = [];
  private pieces: Node[] = [];
  private heading = false;

  read(parent: Element, place: Place): void {
    for (const child of parent.childNodes) {
      if (child.nodeType === 3) this.write((child as Text).data, place);
      if (child.nodeType === 1) this.readElement(child as Element, place);
    }
  }

  /** Ends the line; an empty one counts only where something makes it one. */
  end(isLine = false): void {
    // A paragraph with just a no-break space is trimmed to nothing here, but as there was a piece,
    // it still makes an empty line. The empty text isn't put back, since ProseMirror refuses empty
    // text nodes.
    const last = this.pieces.pop();
    const text = last?.text!.trimEnd();
    if (last && text) this.pieces.push(schema.text(text, last.marks));
    const isBlank = this.pieces.every((piece) => !piece.text!.trim());
    if (last || isLine) {
      this.lines.push(schema.node('line', { tag: this.heading ? 'h1' : 'br' }, isBlank ? [] : this.pieces));
    }
    this.pieces = [];
    this.heading = false;
  }

  private readElement(element: Element, place: Place): void {
    const { localName: tag } = element;
    // Labels belong to quotations.
    if (withoutText.has(tag) || tag === 'qv' || element.className === 'Apple-interchange-newline') return;
    if (element.matches(`:is(${quotations})[data-link]`)) {
      this.end();
      this.lines.push(...blocks(element));
    } else if (place.inRow && (tag === 'br' || isBlock(tag))) {
      // The blanks keep cells apart: "a" and "b" in two cells become "a b". The doubled blank
      // between them is dropped in write, the last one in end.
      this.write(' ', place);
      this.read(element, within(element, place));
      this.write(' ', place);
    } else if (tag === 'br') {
      this.end(true);
    } else {
      // Nested blocks make no extra lines, because end does nothing while no piece is open.
      if (isBlock(tag)) this.end();
      this.read(element, within(element, place));
      if (isBlock(tag)) this.end();
    }
  }

  private write(written: string, { marks, heading, asTyped, inRow }: Place): void {
    const lines = asTyped && !inRow ? written.split(/\r?\n/) : [written.replace(/[ \t\r\n\f]+/g, ' ')];
    for (const [index, line] of lines.entries()) {
      // The first part continues the open line: "a\n\nb" gives "a", an empty line, and "b" still
      // open.
      if (index) this.end(true);
      // At the beginning of a line or behind a blank, a collapsed blank is dropped; so the
      // indentation between blocks opens no line.
      const isAfterBlank = !asTyped && /^$|\s$/.test(this.pieces.at(-1)?.text ?? '');
      const text = isAfterBlank ? line.replace(/^ /, '') : line;
      if (!text) continue;
      this.pieces.push(schema.text(text, marks));
      this.heading ||= !!heading;
    }
  }
}

/** Reads what another program has copied as lines in the note's own formats, and the quotations among them. */
export function readPasted(page: Element): Node[] {
  // Text behind the last block or break is still open after reading; the final end makes its line.
  const text = new PastedText();
  text.read(page, { marks: [] });
  text.end();
  return text.lines;
}
