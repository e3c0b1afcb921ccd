import type { ResolvedPos } from 'prosemirror-model';
import { isQuotation } from './schema';

/** 0 outside of quotations. */
export const depthOfQuotation = (place: ResolvedPos): number =>
  Array.from({ length: place.depth }, (_, depth) => depth + 1).find((depth) => isQuotation(place.node(depth))) ?? 0;

/** Whether two places have a quotation's border between them. */
export function isAcross(one: ResolvedPos, other: ResolvedPos): boolean {
  const [depth, otherDepth] = [depthOfQuotation(one), depthOfQuotation(other)];
  return depth !== otherDepth || (depth > 0 && one.before(depth) !== other.before(depth));
}
