import { Fragment, Mark, Slice, type Node } from 'prosemirror-model';
import { TextSelection, type Command, type Transaction } from 'prosemirror-state';
import { ReplaceStep } from 'prosemirror-transform';
import type { HighlightCode } from '../../../../components/category/read/read-highlight-panel';
import { highlightTags } from '../../../../services/highlight-colours';
import { formats, schema } from './schema';

/** Marks a transaction that gives the text another look, and moves none of it. */
export const formatting = 'formatting';
const heading = 'h1';
const formatsByCode: Partial<Record<HighlightCode, string>> = { 5: 'b', 6: 'i', 7: 'u', 8: 's', 9: heading, 10: 'c' };

/** Gives the selected text a colour or format, in place of another one of its kind, or takes all of a kind away. */
export const format =
  (code: HighlightCode): Command =>
  ({ selection: { from, to, empty }, tr }, dispatch) => {
    if (empty) return false;
    const name = formatsByCode[code] ?? highlightTags.find((tag) => tag === `hl-${code}`);
    const names = code === -1 || highlightTags.includes(name!) ? highlightTags : formats;
    if (name !== heading) setMarks(tr, from, to, names, name);
    if (name === heading || code === -2) setHeading(tr, from, to, name);
    dispatch?.(selected(tr, tr.mapping.map(from, 1), tr.mapping.map(to, -1)).setMeta(formatting, true));
    return true;
  };

/** As browsers do it for Ctrl+B and its like: the second time takes the format away. */
export const toggleFormat =
  (name: string): Command =>
  ({ doc, selection: { $from, from, to, empty }, storedMarks, tr }, dispatch) => {
    if (empty) {
      const marks = storedMarks ?? $from.marks();
      const others = marks.filter(({ attrs }) => attrs['tag'] !== name);
      const next = others.length < marks.length ? others : [...others, schema.mark('format', { tag: name })];
      dispatch?.(tr.setStoredMarks(next));
      return true;
    }
    let everywhere = true;
    doc.nodesBetween(from, to, (node) => {
      if (node.isText && !node.marks.some(({ attrs }) => attrs['tag'] === name)) everywhere = false;
    });
    setMarks(tr, from, to, [name], everywhere ? undefined : name);
    dispatch?.(selected(tr, from, to).setMeta(formatting, true));
    return true;
  };

function setMarks(tr: Transaction, from: number, to: number, names: readonly string[], name?: string): void {
  const replaced = name && formats.includes(name) ? [name] : names;
  const formatted = (text: Node): Node => {
    const marks = text.marks.filter(({ attrs }) => !replaced.includes(attrs['tag']));
    const outermost = marks.findIndex(({ attrs }) => names.includes(attrs['tag']));
    if (name) marks.splice(outermost < 0 ? marks.length : outermost, 0, schema.mark('format', { tag: name }));
    return Mark.sameSet(marks, text.marks) ? text : text.mark(marks);
  };
  const inside = (node: Node): Node => {
    if (node.isText) return formatted(node);
    const children = node.children.map(inside);
    return children.every((child, index) => child === node.child(index)) ? node : node.copy(Fragment.from(children));
  };
  // In one step: among thousands of lines each one takes its time.
  const { content, openStart, openEnd } = tr.doc.slice(from, to);
  const slice = new Slice(Fragment.from(content.content.map(inside)), openStart, openEnd);
  tr.step(new ReplaceStep(from, to, slice));
}

/** A heading is a line of its own: the selected part of a line is cut out of it. */
function setHeading(tr: Transaction, from: number, to: number, name?: string): void {
  const found: number[] = [];
  tr.doc.nodesBetween(from, to, (node, position) => {
    if (node.isTextblock && node.content.size && (name || node.attrs['tag'] === heading)) found.unshift(position);
  });
  for (const position of found) {
    const end = position + tr.doc.nodeAt(position)!.nodeSize - 1;
    if (to < end) tr.split(to);
    const cut = from > position + 1;
    if (cut) tr.split(from);
    tr.setNodeMarkup(cut ? from + 1 : position, null, { tag: name ?? 'br' });
  }
}

/** All of a note can be selected from one of its ends to the other, where no text stands. */
const selected = (tr: Transaction, from: number, to: number): Transaction =>
  tr.setSelection(TextSelection.between(tr.doc.resolve(from), tr.doc.resolve(to)));
