import type { Stretch } from '../../../services/mark-text';
import { verseOf } from './read-view';

/** Characters of a verse's text before a boundary point. */
function charactersBefore(text: Element, node: Node, offset: number): number {
  const range = document.createRange();
  range.selectNodeContents(text);
  const side = range.comparePoint(node, offset);
  if (side !== 0) return side < 0 ? 0 : text.textContent.length;
  range.setEnd(node, offset);
  return range.toString().length;
}

/** The stretch of every verse that a selection covers, by the verse's key as text. */
export function stretches(range: Range, texts: HTMLElement[]): Map<string, Stretch> {
  const found = new Map<string, Stretch>();
  for (const text of texts) {
    if (!range.intersectsNode(text)) continue;
    const start = charactersBefore(text, range.startContainer, range.startOffset);
    const end = charactersBefore(text, range.endContainer, range.endOffset);
    if (end > start) found.set(verseOf(text), { start, end });
  }
  return found;
}

/** The top of the line in which a character of a verse stands, in the window. */
export function lineTop(text: Element, character: number): number {
  const walker = document.createTreeWalker(text, NodeFilter.SHOW_TEXT);
  let left = character;
  for (let node = walker.nextNode() as Text | null; node; node = walker.nextNode() as Text | null) {
    if (left < node.length) {
      const range = document.createRange();
      range.setStart(node, left);
      range.setEnd(node, left + 1);
      const { top, height } = range.getBoundingClientRect();
      // A character that isn't shown, such as one of a footnote, has no line of its own.
      if (height) return top;
      left = node.length;
    }
    left -= node.length;
  }
  const { top, bottom } = text.getBoundingClientRect();
  return text.textContent ? bottom : top;
}

/** A stretch of a verse's text, for whatever marks it beside its markup. */
export function rangeOf(text: Element, { start, end }: Stretch): Range {
  const range = document.createRange();
  const walker = document.createTreeWalker(text, NodeFilter.SHOW_TEXT);
  let passed = 0;
  for (let node = walker.nextNode() as Text | null; node && passed < end; node = walker.nextNode() as Text | null) {
    if (start >= passed && start < passed + node.length) range.setStart(node, start - passed);
    if (end <= passed + node.length) range.setEnd(node, end - passed);
    passed += node.length;
  }
  return range;
}

/** The smallest number from 0 up to `length` that passes; `length` when none does. */
export function firstThat(length: number, passes: (index: number) => boolean): number {
  let low = 0;
  let high = length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (passes(middle)) high = middle;
    else low = middle + 1;
  }
  return low;
}
