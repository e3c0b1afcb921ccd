import type { Fragment, Node } from 'prosemirror-model';

/**
 * A document's text as lists and searches have it, and where its characters stand. The numbers of quoted verses aren't
 * part of it, so that they don't melt into the words behind them.
 */
export class NoteText {
  readonly text: string;
  /** Where the pieces of the text begin, in the text and in the document. */
  private readonly pieces: { start: number; position: number }[] = [];

  constructor(doc: Node) {
    const parts: string[] = [];
    let length = 0;
    const add = (part: string, position: number) => {
      this.pieces.push({ start: length, position });
      parts.push(part);
      length += part.length;
    };
    doc.descendants((node, position) => {
      if (node.isText) add(node.text!, position);
      else if (node.type.name === 'br' || (node.isTextblock && length)) add('\n', position);
    });
    this.text = parts.join('');
  }

  /** The document's position before that character. */
  position(index: number): number {
    let [low, high] = [0, this.pieces.length - 1];
    while (low < high) {
      const middle = Math.ceil((low + high) / 2);
      if (this.pieces[middle].start <= index) low = middle;
      else high = middle - 1;
    }
    const { start, position } = this.pieces[low];
    return position + index - start;
  }
}

/** The text as it is read on the screen, line by line. */
export const readableText = (content: Fragment): string =>
  content
    .textBetween(0, content.size, '\n', (leaf) => (leaf.type.name === 'verse' ? '\0' : '\n'))
    // The label of a verse isn't shown, nor the line that some have to themselves.
    .replace(/\0+\n?/g, '');
