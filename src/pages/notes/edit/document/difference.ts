import type { Node } from 'prosemirror-model';

/** Where two versions of a note differ. */
export interface Difference {
  from: number;
  /** The ends in the first and in the second one. */
  to: [number, number];
}

export function difference(one: Node, other: Node): Difference | undefined {
  const from = one.content.findDiffStart(other.content);
  const end = one.content.findDiffEnd(other.content);
  if (from === null || !end) return undefined;
  // Where a text repeats itself, the equal ends can overlap.
  const overlap = Math.max(0, from - Math.min(end.a, end.b));
  return { from, to: [end.a + overlap, end.b + overlap] };
}
