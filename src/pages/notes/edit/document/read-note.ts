import type { Attrs, Mark, Node } from 'prosemirror-model';
import { inTodaysForm, type NoteHtml } from '../../../../usercontent/notes/quotations';
import { attributes, blockTags, inlineTags, quotationTags, schema } from './schema';

const inert = document.implementation.createHTMLDocument();
const { box, br, line, place, quotation, verse } = schema.nodes;
const { format } = schema.marks;

const placeIds = ['noteCaret', 'selectionStart', 'selectionEnd'];
const placeMarkup = /<span id="(?:noteCaret|selectionStart|selectionEnd)"><\/span>/g;
/** What stands in them is no text. */
export const withoutText = new Set(['head', 'iframe', 'noscript', 'object', 'script', 'style', 'template', 'title']);

const isElement = (node: ChildNode | null): node is Element => node?.nodeType === 1;
const isBlock = (node: ChildNode | null): boolean => isElement(node) && blockTags.has(node.localName);
const holdsBlock = (element: Element): boolean => {
  for (let child = element.firstElementChild; child; child = child.nextElementSibling) {
    if (isBlock(child) || holdsBlock(child)) return true;
  }
  return false;
};

export const isPlace = (node: ChildNode): boolean => isElement(node) && placeIds.includes(node.id);
/** Labels that have a line to themselves can't be seen: it is none for who reads the text. */
function holdsLabelLine(element: Element): boolean {
  const marks = Array.from(element.childNodes, (node) =>
    isPlace(node) ? '' : (/^(BR|QV)$/.exec(node.nodeName)?.[0] ?? '-'),
  );
  return isBlock(element) && /(^|BR)(QV)+BR/.test(marks.join(''));
}

/** A place between two blocks belongs to the beginning of the second, or it would make a line of its own. */
function settlePlaces(note: Element): void {
  // The last one first, which stands between the others and the block.
  for (const id of placeIds.toReversed()) {
    const mark = note.querySelector(`#${id}`);
    if (!mark || !isBlock(mark.nextSibling)) continue;
    let next = mark.nextSibling as Element;
    while (isBlock(next.firstChild)) next = next.firstChild as Element;
    next.prepend(mark);
  }
}

const isBlankParagraph = (element?: Element): boolean =>
  element?.localName === 'p' && !element.textContent && element.childNodes.length < 2;

/**
 * Verses of songs and poems are quoted in two paragraphs, one in the other; browsers make two blank ones of the outer. They
 * are no lines of the text.
 */
function dropOuterParagraphs(quotation: Element): void {
  for (const verse of quotation.querySelectorAll('div')) {
    const [first, ...others] = [...verse.children].filter(isBlock);
    if (others.length < 2 || !isBlankParagraph(first) || !isBlankParagraph(others.at(-1))) continue;
    first.remove();
    others.at(-1)!.remove();
  }
}

/** Gives an element to every line that has none of its own. */
function withLines(parent: Element): Element[] {
  let line: Element | undefined;
  for (const node of [...parent.childNodes]) {
    const block = isBlock(node) || (isElement(node) && holdsBlock(node));
    if (!block && !line) node.before((line = inert.createElement('data-line')));
    if (!block) line!.append(node);
    if (block || node.nodeName === 'BR') line = undefined;
  }
  return [...parent.children];
}

/** Elements that a note doesn't know are left out; their text stays. */
function pieces(parent: Element, marks: readonly Mark[]): Node[] {
  const found: Node[] = [];
  for (let child = parent.firstChild; child; child = child.nextSibling) {
    if (child.nodeType === 3) {
      const text = (child as Text).data;
      if (text) found.push(schema.text(text, marks));
    }
    if (!isElement(child) || withoutText.has(child.localName)) continue;
    if (child.localName === 'br') found.push(br.create(null, null, marks));
    else if (child.localName === 'qv') found.push(verse.create({ label: child.textContent }, null, marks));
    else if (placeIds.includes(child.id)) found.push(place.create({ id: child.id }, null, marks));
    else found.push(...pieces(child, withFormat(child, marks)));
  }
  return found;
}

const withFormat = (element: Element, marks: readonly Mark[]): readonly Mark[] =>
  inlineTags.has(element.localName) ? format.create(attributes(element)).addToSet(marks) : marks;

/** The lines, quotations and boxes that an element makes. */
export function blocks(element: Element, marks: readonly Mark[] = []): Node[] {
  const isQuotation = quotationTags.has(element.localName);
  if (!isQuotation && !holdsBlock(element) && !holdsLabelLine(element)) {
    // It ends the line, and has no height of its own.
    if (element.lastChild?.nodeName === 'BR') element.lastChild.remove();
    const attrs: Attrs | null = isBlock(element) ? attributes(element) : null;
    return [line.create(attrs, pieces(element, marks))];
  }
  if (isQuotation) dropOuterParagraphs(element);
  const inside = withLines(element).flatMap((child) => blocks(child, withFormat(element, marks)));
  if (isQuotation) {
    // One in another one leaves its text there.
    const content = inside.flatMap((node) => (node.type === quotation ? node.children : node));
    return [quotation.create(attributes(element), content.length ? content : line.create())];
  }
  return isBlock(element) ? [box.create(attributes(element), inside)] : inside;
}

/** The lines and quotations of a stored note, each with its markup as it was; odd markup can hold several nodes. */
export function readNote(html: NoteHtml): { nodes: Node[]; markup: string }[] {
  const note = inert.createElement('div');
  note.innerHTML = inTodaysForm(html);
  settlePlaces(note);
  return withLines(note).map((block) => {
    const markup = block.localName === 'data-line' ? block.innerHTML : block.outerHTML;
    return { markup: markup.replace(placeMarkup, ''), nodes: blocks(block) };
  });
}
