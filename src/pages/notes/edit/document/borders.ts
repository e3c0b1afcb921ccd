import { Fragment, Slice, type Node } from 'prosemirror-model';
import { TextSelection, type EditorState, type Transaction } from 'prosemirror-state';
import { keepLabels } from './labels';
import { depthOfQuotation, isAcross } from './places';
import { replacedParts, type Replaced } from './replaced';
import { holdsAllText, isEmptyLine, isHeading, isQuotation, schema } from './schema';

/**
 * Whatever changes the text, by keys, by a phone's keyboard, by cutting or dragging: what stood on the two sides of a
 * quotation's border stays there, and quoted verses keep their source.
 */
export function keptApart(state: EditorState, tr: Transaction): Transaction {
  if (!tr.docChanged) return tr;
  const parts = replacedParts(tr);
  const apart = parts.every((part) => isFine(tr, part)) ? tr : rewritten(state.tr, tr, parts);
  keepLabels(apart);
  return apart;
}

/** Keeps a line to type in before, between and behind quotations. */
export function addLines(tr: Transaction): Transaction {
  const { doc } = tr;
  const places: number[] = [];
  if (!doc.firstChild!.isTextblock && !isHeading(doc.firstChild!)) places.push(0);
  doc.forEach((node, at, index) => {
    if (isQuotation(node) && isQuotation(doc.maybeChild(index - 1))) places.push(at);
  });
  if (doc.lastChild!.attrs['tag'] !== 'br') places.push(doc.content.size);
  for (const place of places.reverse()) tr.insert(place, schema.node('line'));
  return tr;
}

/** Who has put a quotation into the text goes on writing behind it. */
export function leaveNewQuotation(tr: Transaction): Transaction {
  const { $head, empty } = tr.selection;
  const depth = empty ? depthOfQuotation($head) : 0;
  const isNew =
    depth && replacedParts(tr).some(({ start, end }) => start <= $head.before(depth) && $head.before(depth) < end);
  return isNew ? tr.setSelection(TextSelection.near(tr.doc.resolve($head.after(depth)))) : tr;
}

const isFine = (tr: Transaction, part: Replaced): boolean => staysOnItsSide(tr, part) && !takesQuotationAlong(tr, part);

/** Whether a quotation was cut or dragged as a whole. */
function takesQuotationAlong(tr: Transaction, { from, to }: Replaced): boolean {
  const place = tr.before.resolve(from);
  const depth = ['cut', 'drop'].includes(tr.getMeta('uiEvent')) ? depthOfQuotation(place) : 0;
  return depth > 0 && from < to && holdsAllText(place.node(depth), from - place.start(depth), to - place.start(depth));
}

/** Whether a part has no border in it, and what stands behind it is in the quotation in which it was, or in none. */
function staysOnItsSide({ before, doc, mapping }: Transaction, { from, to, end }: Replaced): boolean {
  const [one, other] = [before.resolve(to), doc.resolve(end)];
  if (isAcross(before.resolve(from), one)) return false;
  const [was, is] = [depthOfQuotation(one), depthOfQuotation(other)];
  if (!was || !is) return was === is;
  const { pos, deletedAfter } = mapping.mapResult(one.before(was), 1);
  return !deletedAfter && pos === other.before(is);
}

const hasContent = (doc: Node, from: number, to: number) => doc.textBetween(from, to, '', '-') !== '';

/** The same change, without what it would have moved over a border. */
function rewritten(tr: Transaction, wrong: Transaction, parts: Replaced[]): Transaction {
  let caret: number | undefined;
  for (const part of parts.reverse()) {
    const { from, to, start, end } = part;
    const isWritten = hasContent(wrong.doc, start, end);
    if (!isWritten && !hasContent(wrong.before, from, to)) continue;
    const steps = tr.steps.length;
    const place = isFine(wrong, part)
      ? replace(tr, from, to, wrong.doc.slice(start, end))
      : replaceAcross(tr, from, endOfLine(tr.doc, to), isWritten ? writtenIn(wrong.doc, part) : Slice.empty);
    caret = isWritten || caret === undefined ? place : tr.mapping.slice(steps).map(caret);
  }
  // Between the two ends there may be nothing but the border.
  caret ??= replaceAcross(tr, parts[0].from, parts[0].to, Slice.empty);
  return tr.setSelection(TextSelection.near(tr.doc.resolve(caret), -1)).scrollIntoView();
}

/** A line that was emptied to its end is still there to write in. */
const endOfLine = (doc: Node, place: number): number => {
  const before = doc.resolve(place).nodeBefore;
  return before?.isTextblock ? place - 1 : place;
};

/** Gives the end of what was put in. */
function replace(tr: Transaction, from: number, to: number, slice: Slice): number {
  const behind = tr.doc.content.size - to;
  tr.replace(from, to, slice);
  return tr.doc.content.size - behind;
}

/** Without the quotations at its ends into which it would have run, and what is empty of a verse there. */
function writtenIn(doc: Node, { start, end }: Replaced): Slice {
  const slice = doc.slice(start, end);
  let { openStart, openEnd } = slice;
  const nodes = [...slice.content.content];
  if (openStart && isQuotation(nodes[0])) {
    if (nodes.length === 1) openEnd = Math.max(0, openEnd - 1);
    nodes.splice(0, 1, ...nodes[0].children);
    openStart--;
  }
  const last = nodes.at(-1);
  const isEmpty = !last?.isTextblock && !last?.textContent;
  if (openEnd && (isQuotation(last) || isEmpty)) {
    nodes.splice(-1, 1, ...(isEmpty ? [] : last.children));
    openEnd = isEmpty ? 0 : openEnd - 1;
  }
  return new Slice(Fragment.from(nodes), openStart, openEnd);
}

/** Deletes what reaches over a border. What is written in its place stands outside of the quotations; gives its end. */
function replaceAcross(tr: Transaction, from: number, to: number, slice: Slice): number {
  const { doc } = tr;
  const gone: [number, number][] = [];
  doc.nodesBetween(from, to, (node, start) => {
    const end = start + node.nodeSize;
    const part = [Math.max(from - start - 1, 0), Math.min(to - start - 1, node.content.size)] as const;
    const whole = (start >= from && end <= to) || (isQuotation(node) && holdsAllText(node, ...part));
    if (whole) gone.unshift([start, end]);
    else if (node.isText) gone.unshift([Math.max(start, from), Math.min(end, to)]);
    return !whole;
  });
  const before = tr.steps.length;
  for (const [start, end] of gone) tr.delete(start, end);
  const [$from, $to] = [doc.resolve(from), doc.resolve(to)];
  const depth = depthOfQuotation($from);
  const outside = !depth ? from : depthOfQuotation($to) ? $from.after(depth) : to;
  let place = tr.mapping.slice(before).map(outside);
  if (!tr.doc.resolve(place).parent.isTextblock) {
    const next = tr.doc.nodeAt(place);
    const isFree = slice.size ? isEmptyLine(next) : next?.isTextblock;
    if (!isFree) tr.insert(place, schema.node('line'));
    place++;
  }
  return replace(tr, place, place, slice);
}
