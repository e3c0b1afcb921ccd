import { DOMSerializer, Fragment, Slice, type Node } from 'prosemirror-model';
import type { Selection } from 'prosemirror-state';
import { depthOfQuotation } from './places';
import { blockMarkup } from './markup';
import { holdsAllText, isLabel, isQuotation, schema } from './schema';

/**
 * What is copied, cut or dragged. A quotation of which all text is selected comes as a whole, with its source; a part of
 * one is plain text.
 */
export function copied({ $from, $to }: Selection): Slice {
  const { doc, pos: from } = $from;
  const nodes: Node[] = [];
  doc.nodesBetween(from, $to.pos, (node, position) => {
    const start = position + 1;
    const part = [Math.max(from - start, 0), Math.min($to.pos - start, node.content.size)] as const;
    if (isQuotation(node) && holdsAllText(node, ...part)) nodes.push(node);
    else if (!node.isTextblock) return true;
    else if (!isLabel(node)) {
      const tag = node.attrs['tag'] === 'h1' && !depthOfQuotation(doc.resolve(start)) ? 'h1' : 'br';
      const pieces = node.content.cut(...part).content.filter((piece) => !isLabel(piece));
      nodes.push(schema.node('line', { tag }, pieces));
    }
    return false;
  });
  return new Slice(Fragment.from(nodes), nodes[0]?.isTextblock ? 1 : 0, nodes.at(-1)?.isTextblock ? 1 : 0);
}

/** Writes what is copied as a note is stored, and marks it, so that it is read again in the same way. Words are no block. */
class NoteSerializer extends DOMSerializer {
  override serializeFragment(content: Fragment, { document: page = document } = {}): HTMLElement {
    const isWords = content.childCount === 1 && content.firstChild!.attrs['tag'] === 'br';
    const note = page.createElement(isWords ? 'span' : 'div');
    note.dataset['note'] = '';
    const html = content.content.map(blockMarkup).join('');
    note.innerHTML = isWords ? html.replace(/<br>$/, '') : html;
    return note;
  }
}
export const noteSerializer = new NoteSerializer({}, {});
