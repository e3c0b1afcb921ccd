import { DOMParser, Fragment, Slice, type TagParseRule } from 'prosemirror-model';
import { Plugin } from 'prosemirror-state';
import { readableText } from './note-text';
import { colours, quotations, schema } from './schema';

const rules = DOMParser.fromSchema(schema).rules as TagParseRule[];
const format = (tag: string, foreign = tag): TagParseRule => ({
  tag: foreign,
  mark: 'format',
  attrs: { tag },
  priority: 90,
});
/** Word processors write their formats as styles, several of them at one element. */
const style = (tag: string, written: RegExp): TagParseRule => ({
  tag: '[data-style]',
  mark: 'format',
  consuming: false,
  priority: 92,
  getAttrs: (element) => written.test(element.dataset['style']!) && { tag },
});

/** The page allows no styles in markup, not even to read them. Cells of a table get a blank between them. */
const readable = (html: string): string =>
  html.replace(/<[a-z][^>]*>|<\/t[dh]>/gi, (tag) =>
    tag.startsWith('</') ? ` ${tag}` : tag.replace(/\sstyle\s*=/gi, ' data-style='),
  );

/** Only what was copied out of a note keeps its blocks, and only inside quotations. */
const inQuotation = (rule: TagParseRule): TagParseRule => ({
  ...rule,
  tag: rule.tag === quotations ? `:is(${quotations})[data-link]` : `[data-link] :is(${rule.tag})`,
});

/** Reads a page's text as lines in the note's own formats. */
const pasted = new DOMParser(schema, [
  // One office suite wraps all that it copies in a "b" that isn't bold.
  { tag: 'b[data-style*="font-weight:normal"], b[data-style*="font-weight: normal"]', skip: true, priority: 95 },
  ...[format('b'), format('b', 'strong'), format('i'), format('i', 'em'), format('u'), format('c')],
  ...[format('s'), format('s', 'del'), format('s', 'strike'), ...colours.map((colour) => format(colour))],
  style('b', /font-weight:\s*(bold|[6-9]\d\d)/),
  style('i', /font-style:\s*(italic|oblique)/),
  style('u', /text-decoration[\w-]*:[^;]*underline/),
  style('s', /text-decoration[\w-]*:[^;]*line-through/),
  { tag: 'h1, h2, h3, h4, h5, h6', node: 'line', attrs: { tag: 'h1' }, priority: 80 },
  ...rules.filter(({ node }) => node === 'br'),
  ...rules.filter(({ tag, node }) => tag && node !== 'br' && node !== 'place').map(inQuotation),
]);

/** Plain text comes in line by line, and goes out so. */
export const clipboard = new Plugin({
  props: {
    transformPastedHTML: readable,
    clipboardParser: pasted,
    clipboardTextParser: (text, context) => {
      const lines = text.split(/\r\n?|\n/).map((line) => {
        return schema.node('line', null, line ? schema.text(line, context.marks()) : undefined);
      });
      return new Slice(Fragment.from(lines), 1, 1);
    },
    // Left to itself, the browser would leave the app and show the file.
    handleDrop: (_view, event) => !!event.dataTransfer?.files.length,
    clipboardTextSerializer: ({ content }) => readableText(content),
  },
});
