import type { Node } from 'prosemirror-model';
import { diff3Merge } from 'node-diff3';
import { blockMarkup } from './markup';
import { schema } from './schema';

/**
 * A note with the changes that two editors have made to the same version of it, line by line. Where both have changed the
 * same lines it has both of them.
 */
export function merged(mine: Node, base: Node, others: Node): Node {
  if (mine.eq(base)) return others;
  const blocks = new Map<string, Node>();
  const lines = (doc: Node) =>
    doc.children.map((block) => {
      const markup = blockMarkup(block);
      blocks.set(markup, blocks.get(markup) ?? block);
      return markup;
    });
  // The lines of this editor come last: they win where two differ only in their form.
  const [theirLines, baseLines, myLines] = [lines(others), lines(base), lines(mine)];
  const regions = diff3Merge(myLines, baseLines, theirLines);
  const both = regions.flatMap(({ ok, conflict }) =>
    conflict ? [...conflict.a, ...conflict.b.filter((line) => !conflict.a.includes(line))] : ok,
  );
  return both.length ? schema.node('doc', null, both.map((markup) => blocks.get(markup)!)) : mine; // prettier-ignore
}
