import { DOMSerializer, type Node } from 'prosemirror-model';
import type { Command } from 'prosemirror-state';
import { quotationSource, type QuotationSource } from '../../../../usercontent/notes/quotation-source';
import { blockMarkup } from './markup';
import { isEmptyLine, isQuotation, schema } from './schema';

/** A quotation or heading, and where it begins. */
export interface Placed {
  node: Node;
  position: number;
}

function placed(doc: Node, wanted: (node: Node) => boolean): Placed[] {
  const found: Placed[] = [];
  doc.descendants((node, position) => {
    if (wanted(node)) found.push({ node, position });
    return !node.isTextblock;
  });
  return found;
}

export const quotationsIn = (doc: Node): Placed[] => placed(doc, isQuotation);
/** The sections of a note: the headings in which something stands. */
export const sectionsIn = (doc: Node): Placed[] =>
  placed(doc, ({ attrs, textContent }) => attrs['tag'] === 'h1' && textContent.trim() !== '');

export const quotationMarkup = blockMarkup;

/** What stands in a line, as markup. */
export function lineMarkup({ content }: Node): string {
  const place = document.implementation.createHTMLDocument().body;
  place.append(DOMSerializer.fromSchema(schema).serializeFragment(content, { document: place.ownerDocument }));
  return place.innerHTML;
}

/** They name the quoted verses as the source does. */
export function verseLabels(quotation: Node): string[] {
  const labels: string[] = [];
  quotation.descendants(({ type, attrs }) => void (type.name === 'verse' && labels.push(attrs['label'].trim())));
  return labels;
}

export const sourceOf = (quotation: Node): QuotationSource | undefined =>
  quotationSource(quotation.attrs['tag'], quotation.attrs['own']['data-link'] ?? '', verseLabels(quotation));

export const deleteQuotation =
  (quotation: Node): Command =>
  ({ doc, tr }, dispatch) => {
    const { position } = quotationsIn(doc).find(({ node }) => node === quotation) ?? {};
    if (position === undefined) return false;
    dispatch?.(tr.delete(position, position + quotation.nodeSize));
    return true;
  };

/** Puts a quotation behind the one below it to which it was moved, or before the one above. The text stays. */
export const moveQuotation =
  (from: number, to: number): Command =>
  ({ doc, tr }, dispatch) => {
    const quotations = quotationsIn(doc);
    const [moved, target] = [quotations[from], quotations[to]];
    if (!moved || !target || from === to) return false;
    const start = moved.position;
    const content = doc.slice(start, endWithLine(doc, moved)).content;
    const place = to > from ? endWithLine(doc, target) : target.position;
    dispatch?.(tr.insert(place, content).delete(tr.mapping.map(start, 1), tr.mapping.map(endWithLine(doc, moved), -1)));
    return true;
  };

/** The empty line behind a quotation goes with it. */
function endWithLine(doc: Node, { node, position }: Placed): number {
  const end = position + node.nodeSize;
  const next = doc.resolve(end).nodeAfter;
  return isEmptyLine(next) ? end + next!.nodeSize : end;
}
