import { keymap } from 'prosemirror-keymap';
import type { Node, ResolvedPos, Slice } from 'prosemirror-model';
import { Plugin, TextSelection, type Command } from 'prosemirror-state';
import type { EditorView } from 'prosemirror-view';
import { isHeading, isQuotation, schema } from './schema';

const depthOfQuotation = (place: ResolvedPos): number =>
  Array.from({ length: place.depth }, (_, depth) => depth + 1).find((depth) => isQuotation(place.node(depth))) ?? 0;
const quotationAt = (place: ResolvedPos): Node | undefined =>
  depthOfQuotation(place) ? place.node(depthOfQuotation(place)) : undefined;

/** Deletes a selection that reaches over a quotation's border; what stays on its two sides is never joined. */
const deleteAcross: Command = ({ doc, tr, selection: { $from, $to, from, to } }, dispatch) => {
  if (quotationAt($from) === quotationAt($to)) return false;
  const gone: [number, number][] = [];
  doc.nodesBetween(from, to, (node, start) => {
    const end = start + node.nodeSize;
    const rest = doc.textBetween(start, Math.max(start, from)) + doc.textBetween(Math.min(end, to), end);
    const whole = (start >= from && end <= to) || (isQuotation(node) && !rest);
    if (whole) gone.unshift([start, end]);
    else if (node.isText) gone.unshift([Math.max(start, from), Math.min(end, to)]);
    return !whole;
  });
  for (const [start, end] of gone) tr.delete(start, end);
  dispatch?.(tr.setSelection(TextSelection.near(tr.doc.resolve(tr.mapping.map(from)), -1)));
  return true;
};

/** Keeps a line to type in before, between and behind quotations. */
export function addLines(view: EditorView): void {
  const { doc, tr } = view.state;
  const add = (position: number) => tr.insert(tr.mapping.map(position), schema.node('line'));
  doc.forEach((node, at, index) => void (isQuotation(node) && isQuotation(doc.maybeChild(index - 1)) && add(at)));
  if (doc.lastChild!.attrs['tag'] !== 'br') add(doc.content.size);
  if (!doc.firstChild!.isTextblock && !isHeading(doc.firstChild!)) add(0);
  if (tr.docChanged) view.dispatch(tr);
}

/** A quotation put into another one would mix with it: it comes to stand behind. */
export function insertBehindQuotation(view: EditorView, slice: Slice, at: number, moved = false): boolean {
  const place = view.state.doc.resolve(at);
  const depth = depthOfQuotation(place);
  let holdsQuotation = false;
  slice.content.descendants((node) => void (holdsQuotation ||= isQuotation(node)));
  if (!depth || !holdsQuotation) return false;
  const { tr } = view.state;
  if (moved) tr.deleteSelection();
  view.dispatch(tr.insert(tr.mapping.map(place.after(depth)), slice.content).scrollIntoView());
  return true;
}

/** The labels of quoted verses can't be seen, and their source isn't found without them. */
const keepLabel =
  (side: 'nodeBefore' | 'nodeAfter'): Command =>
  ({ selection: { $from, empty } }) =>
    empty && $from[side]?.type.name === 'verse';

const clear = (view: EditorView) => void deleteAcross(view.state, view.dispatch);

/** Keeps quotations whole, and apart from what is written around them. */
export const borders = [
  keymap({ Backspace: keepLabel('nodeBefore'), Delete: keepLabel('nodeAfter') }),
  keymap({ Backspace: deleteAcross, Delete: deleteAcross, Enter: deleteAcross }),
  new Plugin({
    props: {
      handleTextInput: (view) => !!clear(view),
      handleDOMEvents: { compositionstart: clear, paste: clear },
      handlePaste: (view, _event, slice) => insertBehindQuotation(view, slice, view.state.selection.from),
      handleDrop: (view, event, slice, moved) => {
        const at = view.posAtCoords({ left: event.clientX, top: event.clientY });
        return !!at && insertBehindQuotation(view, slice, at.pos, moved);
      },
    },
    // A change beside a composition would break it off.
    view: () => ({ update: (view) => void (view.composing || addLines(view)) }),
  }),
];
