import { Schema, type Attrs, type DOMOutputSpec, type Mark, type Node } from 'prosemirror-model';
import { highlightTags } from '../../../../services/highlight-colours';

export const formats = ['b', 'i', 'u', 's', 'c'];
export const inlineTags = new Set([...formats, ...highlightTags, 'pn', 'em', 'strong', 'r', 'g', 'span']);
export const quotationTags = new Set(['q-b', 'q-m', 'q-k', 'q-s', 'q-p']);
const boxTags = ['div', 'p', 'h1', 'qr', 'li', 'td', 'blockquote', 'ul', 'ol', 'table', 'tbody', 'tr'];
export const blockTags = new Set([...boxTags, ...quotationTags]);

const inlines = [...inlineTags].join();
export const quotations = [...quotationTags].join();
const boxes = boxTags.join();
const blocks = [...blockTags].join();

/** Attributes reach the live page: only harmless ones are read. */
const harmless = /^(class|data-(?!line|pm-)[\w-]+)$/;
export const attributes = (dom: Element): Attrs => {
  const own: Record<string, string> = {};
  for (const { name, value } of dom.attributes) if (harmless.test(name)) own[name] = value;
  return { tag: dom.localName, own };
};
const attrs = { tag: {}, own: { default: {} } };
const toDOM = ({ attrs: { tag, own } }: Node | Mark): DOMOutputSpec =>
  tag === 'br' ? ['div', { 'data-line': '' }, 0] : [tag, own, 0];
const element = (tag: string, priority = 50) => ({ attrs, toDOM, parseDOM: [{ tag, priority, getAttrs: attributes }] });
const piece = { group: 'inline', inline: true, selectable: false };

/** What a note consists of. Elements keep their tag, so that all of a stored note finds its place. */
export const schema = new Schema({
  nodes: {
    doc: { content: '(line | box | quotation)+' },
    box: { content: '(line | box | quotation)+', ...element(`:is(${boxes}):has(${blocks})`, 60) },
    quotation: { content: '(line | box)+', isolating: true, selectable: false, ...element(quotations) },
    /** With the tag "br" it has no element of its own, but ends in a line break. */
    line: {
      content: 'inline*',
      definingForContent: true,
      attrs: { ...attrs, tag: { default: 'br' } },
      toDOM,
      parseDOM: [
        { tag: '[data-line]', priority: 70 },
        { tag: boxes, getAttrs: attributes },
      ],
    },
    text: { group: 'inline' },
    br: { ...piece, toDOM: () => ['br'], parseDOM: [{ tag: 'br' }] },
    /** The number of a quoted verse, by which its source is found again: it can't be edited. */
    verse: {
      ...piece,
      attrs: { label: {} },
      toDOM: (node) => ['qv', node.attrs['label']],
      parseDOM: [{ tag: 'qv', getAttrs: (dom) => ({ label: dom.textContent }) }],
    },
    /** Where the caret or an end of the selection stood; only in stored notes. */
    place: {
      ...piece,
      attrs: { id: {} },
      toDOM: (node) => ['span', node.attrs],
      parseDOM: [{ tag: '#noteCaret, #selectionStart, #selectionEnd', priority: 60, getAttrs: ({ id }) => ({ id }) }],
    },
  },
  marks: { format: { excludes: '', ...element(inlines) } },
});

export const isQuotation = (node?: Node | null): boolean => node?.type.name === 'quotation';
/** A line that a heading begins counts as one, too. */
export const isHeading = ({ attrs, firstChild }: Node): boolean =>
  attrs['tag'] === 'h1' || firstChild?.attrs['tag'] === 'h1';
export const isEmptyLine = (node?: Node | null): boolean => node?.attrs['tag'] === 'br' && !node.content.size;
/** The label of a quoted verse, or a line in which nothing else stands: neither can be seen. */
export const isLabel = (node?: Node | null): boolean =>
  node?.type.name === 'verse' || (!!node?.isTextblock && !!node.childCount && node.children.every(isLabel));
/** Whether no letter of a node stands outside of a part of it. */
export const holdsAllText = (node: Node, from: number, to: number): boolean =>
  !node.textBetween(0, from) && !node.textBetween(to, node.content.size);
