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
  const both = diff3Merge(myLines, baseLines, theirLines).flatMap(({ ok, conflict }) =>
    conflict ? resolved(conflict.a, conflict.o, conflict.b) : ok,
  );
  if (!both.length) return mine;
  return schema.node(
    'doc',
    null,
    both.map((markup) => blocks.get(markup)!),
  );
}

/** Lines that were changed side by side are told apart, as long as none was added or deleted. */
function resolved(mine: string[], base: string[], others: string[]): string[] {
  if (mine.length === base.length && others.length === base.length && base.length > 1) {
    return base.flatMap((line, index) => resolved([mine[index]], [line], [others[index]]));
  }
  if (String(mine) === String(base)) return others;
  if (String(others) === String(base)) return mine;
  return [...mine, ...others.filter((line) => !mine.includes(line))];
}
