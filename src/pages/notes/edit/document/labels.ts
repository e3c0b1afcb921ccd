import type { Node } from 'prosemirror-model';
import type { Transaction } from 'prosemirror-state';
import { depthOfQuotation } from './places';
import { replacedParts, type Replaced } from './replaced';
import { isQuotation } from './schema';

/** A quoted verse: its label, and its text up to the next one. Labels without a text between them share theirs. */
interface Verse {
  label: Node;
  position: number;
  texts: { from: number; to: number }[];
}

function versesIn(quotation: Node, start: number): Verse[] {
  const verses: Verse[] = [];
  let open: Verse[] = [];
  quotation.descendants((node, offset) => {
    const position = start + 1 + offset;
    if (node.type.name === 'verse') {
      if (open[0]?.texts.length) open = [];
      open.push({ label: node, position, texts: open[0]?.texts ?? [] });
      verses.push(open.at(-1)!);
    }
    if (node.isText) open[0]?.texts.push({ from: position, to: position + node.nodeSize });
  });
  return verses;
}

/** Where the first letter stands that none of the parts takes along. */
function firstLeft(texts: Verse['texts'], gone: readonly Replaced[]): number | undefined {
  for (const { from, to } of texts) {
    let place = from;
    for (const part of gone) if (part.from <= place) place = Math.max(place, part.to);
    if (place < to) return place;
  }
  return undefined;
}

/**
 * The labels of quoted verses can't be seen, and their source isn't found without them: as long as something is left of a
 * verse, its label is, too.
 */
export function keepLabels(tr: Transaction): void {
  const parts = replacedParts(tr);
  const { doc } = tr;
  const lost: [place: number, label: Node][] = [];
  for (const { from, to, start, end } of parts) {
    const written = new Set<string>();
    doc.nodesBetween(start, end, ({ type, attrs }) => void (type.name === 'verse' && written.add(attrs['label'])));
    tr.before.nodesBetween(from, to, (node, position) => {
      if (!isQuotation(node)) return true;
      for (const { label, position: place, texts } of versesIn(node, position)) {
        if (place < from || place >= to || written.has(label.attrs['label'])) continue;
        const left = firstLeft(texts, parts);
        const before = doc.resolve(tr.mapping.map(place, -1));
        const isThere = before.parent.isTextblock && depthOfQuotation(before) > 0;
        if (left !== undefined) lost.push([isThere ? before.pos : tr.mapping.map(left), label]);
      }
      return false;
    });
  }
  for (const [place, label] of lost.reverse()) tr.insert(place, label);
}
