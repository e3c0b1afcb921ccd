import { DOMSerializer, Fragment, type Node, type ResolvedPos } from 'prosemirror-model';
import { EditorState, TextSelection, type Plugin, type Selection } from 'prosemirror-state';
import { withPlainLinks, type NoteHtml } from '../../../../usercontent/notes/quotations';
import { isPlace, readNote } from './read-note';
import { blockTags, inlineTags, isEmptyLine, isHeading, schema } from './schema';

const inert = document.implementation.createHTMLDocument();
const lineBreak = () => inert.createElement('br');
const serializer = DOMSerializer.fromSchema(schema);
/** The markup of lines and quotations: as it was read, as long as nobody has touched them. */
const known = new WeakMap<Node, string>();

function nextTo(node: ChildNode): ChildNode | null {
  const next = node.nextSibling;
  return next && isPlace(next) ? nextTo(next) : next;
}

const beginsLine = ({ previousSibling: before }: ChildNode): boolean =>
  !before || before.nodeName === 'BR' || ((before.nodeName === 'QV' || isPlace(before)) && beginsLine(before));

function written(node: Node): string {
  const place = inert.createElement('div');
  place.append(serializer.serializeFragment(Fragment.from(node), { document: inert }));
  // Labels with a break behind them are read as a line that can't be seen: an empty one has a break of its own.
  for (const label of place.querySelectorAll('qv')) {
    const isInLine = !inlineTags.has(label.parentElement!.localName);
    if (isInLine && nextTo(label)?.nodeName === 'BR' && beginsLine(label)) label.after(lineBreak());
  }
  // The break that ends an element makes no line.
  for (const end of [...place.querySelectorAll(':not([data-line]) > br')]) {
    if (!nextTo(end) && blockTags.has(end.parentElement!.localName)) end.parentElement!.append(lineBreak());
  }
  // Headings without a text aren't stored, and blank paragraphs around a quoted verse would count as none.
  for (const blank of [...place.querySelectorAll('h1, p:not(:has(br))')].filter((line) => !line.textContent.trim())) {
    const line = inert.createElement('div');
    line.dataset['line'] = '';
    line.append(...blank.childNodes);
    blank.replaceWith(line);
  }
  for (const line of place.querySelectorAll('[data-line]')) {
    const endsAtBlock =
      line.textContent && line.lastChild!.nodeName !== 'BR' && line.nextElementSibling?.matches(':not([data-line])');
    line.replaceWith(...line.childNodes, ...(endsAtBlock ? [] : [lineBreak()]));
  }
  const empty = [...place.querySelectorAll('div:not(:has(br, div, p))')].filter((line) => !line.textContent);
  for (const line of empty) line.append(lineBreak());
  return place.innerHTML.replace(/<\/(hl-\d+)>(\s*)<\1>/g, '$2');
}

export function blockMarkup(block: Node): string {
  let html = known.get(block);
  if (html === undefined) known.set(block, (html = written(block)));
  return html;
}

/** Of two equal versions the second one is written as the first. */
export function keepMarkup(one: Node, other: Node): void {
  one.forEach((block, _offset, index) => {
    const [html, same] = [known.get(block), other.maybeChild(index)];
    if (html !== undefined && same && same !== block && same.eq(block)) known.set(same, html);
  });
}

/** A heading without a text is written as a line. */
const isPlainLine = (node: Node): boolean => node.isTextblock && !(isHeading(node) && node.textContent.trim());
const isBlankLine = (node: Node): boolean => isPlainLine(node) && !node.content.size;
export const isBlank = (doc: Node): boolean => doc.children.every(isBlankLine);

/**
 * A stored note that isn't empty begins with a line break, unless a heading does. That line is shown only where it is
 * needed, to type before a quotation.
 */
const beginsWithItsBreak = (first: Node, second?: Node | null): boolean =>
  isPlainLine(first) ? isBlankLine(first) && !!second && !isPlainLine(second) : isHeading(first);

/** Opens a stored note, with the caret or selection where it was left. */
export function opened(html: NoteHtml, plugins: readonly Plugin[]): EditorState {
  const read = readNote(html);
  for (const { nodes, markup } of read) if (nodes.length === 1) known.set(nodes[0], markup);
  const lines = read.flatMap(({ nodes }) => nodes);
  const doc = schema.node('doc', null, lines.length ? lines : [schema.node('line')]);
  const state = EditorState.create({ doc, plugins });
  const { tr } = state;
  const places: number[] = [];
  doc.descendants((node, position) => void (node.type.name === 'place' && places.unshift(position)));
  for (const position of places) tr.delete(position, position + 1);
  tr.doc.forEach((block, _offset, index) => {
    const html = known.get(doc.child(index));
    if (html !== undefined) known.set(block, html);
  });
  const [end, start] = places;
  if (start !== undefined) tr.setSelection(TextSelection.create(tr.doc, start, end - 1));
  else if (end !== undefined) tr.setSelection(TextSelection.create(tr.doc, end));
  const second = tr.doc.maybeChild(1);
  if (isEmptyLine(tr.doc.firstChild) && second && isPlainLine(second)) tr.delete(0, tr.doc.firstChild!.nodeSize);
  return state.apply(tr);
}

/** The note as it is stored, with the caret or selection. */
export function markup(doc: Node, selection?: Selection): NoteHtml {
  if (isBlank(doc)) return '';
  const { tr } = EditorState.create({ doc });
  const before = new Map<number, string>();
  const put = (id: string, at: ResolvedPos) => {
    const block = at.node(1);
    // A block that would be written in another way than it was read stays as it is; its place stands before it.
    if (blockMarkup(block) === written(block)) {
      tr.insert(at.pos, schema.node('place', { id }, undefined, at.marks()));
    } else before.set(at.index(0), `<span id="${id}"></span>${before.get(at.index(0)) ?? ''}`);
  };
  if (selection instanceof TextSelection) {
    if (!selection.empty) put('selectionEnd', selection.$to);
    put(selection.empty ? 'noteCaret' : 'selectionStart', selection.$from);
  }
  const html = tr.doc.children.map((block, index) => {
    const line = (before.get(index) ?? '') + blockMarkup(block);
    const next = tr.doc.maybeChild(index + 1);
    // As it was read, a line can end with what stood behind it then.
    const ends = block.attrs['tag'] !== 'br' || line.endsWith('<br>') || (next && next.attrs['tag'] !== 'br');
    return ends ? line : `${line}<br>`;
  });
  if (!beginsWithItsBreak(doc.child(0), doc.maybeChild(1))) html.unshift('<br>');
  return withPlainLinks(html.join('')).trim();
}
