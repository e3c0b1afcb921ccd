import { DOMParser, Fragment, Slice } from 'prosemirror-model';
import { Plugin } from 'prosemirror-state';
import { composed } from '../../../../services/search-text';
import { copied, noteSerializer } from './copy';
import { readableText } from './note-text';
import { readPasted } from './pasted-text';
import { readNote } from './read-note';
import { schema } from './schema';

/** The page allows no styles in markup, not even to read them. */
const readable = (html: string): string =>
  html.replace(/<[a-z][^>]*>/gi, (tag) =>
    tag.replace(/\sstyle\s*=/gi, ' data-style=').replace(/\sdata-pm-slice=/, ' data-slice='),
  );

/** What comes out of a note is read as one, all else as lines in the note's own formats. */
class PasteParser extends DOMParser {
  override parseSlice(page: HTMLElement): Slice {
    const note = page.querySelector('[data-note]');
    const nodes = note ? readNote(note.innerHTML).flatMap(({ nodes }) => nodes) : readPasted(page);
    return new Slice(Fragment.from(nodes), 0, 0);
  }
}
const clipboardParser = new PasteParser(schema, []);

/** Plain text comes in line by line, and goes out so. */
export const clipboard = new Plugin({
  props: {
    transformCopied: (_slice, { state }) => copied(state.selection),
    clipboardSerializer: noteSerializer,
    // Else one can't find the words, nor delete a letter at once.
    transformPastedText: composed,
    transformPastedHTML: (html) => readable(composed(html)),
    clipboardParser,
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
