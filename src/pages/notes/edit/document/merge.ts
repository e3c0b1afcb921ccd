import { diffIndices } from 'node-diff3';
import type { Node } from 'prosemirror-model';
import { EditorState } from 'prosemirror-state';
import { StepMap } from 'prosemirror-transform';
import { blockMarkup } from './markup';

/** Where a version has something else than the base, as places in both. */
interface Change {
  from: number;
  to: number;
  start: number;
  end: number;
  /** The parts that it has instead of others, by their positions in the lists that were compared. */
  parts: [before: [number, number], after: [number, number]];
}

/** A piece of a note. Those of one form are the same, but for the lines inside. */
interface Part {
  form: string;
  size: number;
  blank?: boolean;
  parent?: Node;
}

const words = /[\p{L}\p{M}\p{N}]+|[^]/gu;

/**
 * A note with the changes that two editors have made to the same version of it, word by word. Where both have changed the
 * same words it has both of them, this editor's first; what one has written stays where the other one has deleted.
 */
export function merged(mine: Node, base: Node, others: Node): Node {
  if (mine.eq(base)) return others;
  const own = changes(base, mine);
  const now = new StepMap(own.flatMap(({ from, to, start, end }) => [from, to - from, end - start]));
  const { tr } = EditorState.create({ doc: mine });
  for (const change of changes(base, others).reverse()) {
    const { from, to, start, end } = change;
    const text = others.slice(start, end);
    const isSame = (one: Change) => one.from === from && one.to === to && mine.slice(one.start, one.end).eq(text);
    if (own.some(isSame)) continue;
    const touched = own.filter((one) => one.from < to && one.to > from);
    const place = now.map(touched.length ? to : from, 1);
    const last = touched.length ? place : Math.max(place, now.map(to, -1));
    tr.replace(place, last, text);
    if (text.size && /^[\p{L}\p{N}]{2}$/u.test(around(tr.doc, place))) tr.insertText(' ', place);
    let rest = to;
    for (const one of touched.reverse()) {
      if (one.to < rest) tr.delete(now.map(one.to, 1), now.map(rest, -1));
      rest = one.from;
    }
    if (touched.length && from < rest) tr.delete(now.map(from, 1), now.map(rest, -1));
  }
  return tr.doc;
}

const around = (doc: Node, place: number) =>
  doc.textBetween(Math.max(place - 1, 0), Math.min(place + 1, doc.content.size), '\n', '\n');

/** Line by line, and within changed lines word by word. What both hold begins at these places. */
function changes(base: Node, version: Node, from = 0, start = 0): Change[] {
  const lines = ({ children }: Node) =>
    children.map((node) => ({ form: blockMarkup(node), size: node.nodeSize, blank: !node.textContent }));
  return differing(lines(base), lines(version), from, start).flatMap((change) => {
    const [before, after] = [base, version].map(({ children }, i) => children.slice(...change.parts[i]).flatMap(parts));
    return differing(before, after, change.from, change.start);
  });
}

/** The words of a line, and where it begins and ends. What holds lines is one part. */
function parts(node: Node): Part[] {
  const form = JSON.stringify([node.type.name, node.attrs, node.marks]);
  if (node.isText) return (node.text!.match(words) ?? []).map((word) => ({ form: form + word, size: word.length }));
  if (node.isLeaf) return [{ form, size: 1 }];
  if (!node.isTextblock) return [{ form, size: node.nodeSize, parent: node }];
  return [{ form, size: 1 }, ...node.children.flatMap(parts), { form: 'end', size: 1 }];
}

function differing(before: Part[], after: Part[], from: number, start: number): Change[] {
  const found: Change[] = [];
  let [i, j] = [0, 0];
  const passEqual = (until: number) => {
    for (; i < until; i++, j++) {
      const [one, other] = [before[i], after[j]];
      if (one.parent) found.push(...changes(one.parent, other.parent!, from + 1, start + 1));
      from += one.size;
      start += other.size;
    }
  };
  const isEqual = (one: Part | undefined, other: Part | undefined) => one && one.form === other?.form;
  let [first, last] = [0, 0];
  while (isEqual(before[first], after[first])) first++;
  while (last < Math.min(before.length, after.length) - first && isEqual(before.at(-1 - last), after.at(-1 - last)))
    last++;
  passEqual(first);
  // An empty line would be taken for any other one.
  const forms = (all: Part[]) => all.slice(first, all.length - last).map(({ form, blank }) => (blank ? {} : form));
  const size = (all: Part[]) => all.reduce((sum, part) => sum + part.size, 0);
  for (const { buffer1, buffer2 } of diffIndices<unknown>(forms(before), forms(after))) {
    passEqual(first + buffer1[0]);
    const parts: Change['parts'] = [
      [i, (i += buffer1[1])],
      [j, (j += buffer2[1])],
    ];
    const to = from + size(before.slice(...parts[0]));
    const end = start + size(after.slice(...parts[1]));
    found.push({ from, to, start, end, parts });
    [from, start] = [to, end];
  }
  passEqual(before.length);
  return found;
}
