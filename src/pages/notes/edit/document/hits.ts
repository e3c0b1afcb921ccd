import { Plugin, PluginKey } from 'prosemirror-state';
import { Decoration, DecorationSet, type EditorView } from 'prosemirror-view';
import { NoteText } from './note-text';

/** Positions in the document. */
interface Hit {
  from: number;
  to: number;
}

const marks = new PluginKey<DecorationSet>('hits');

/** Shows the hits of a search. They lie over the text; the document holds no trace of them. */
export const hits = new Plugin<DecorationSet>({
  key: marks,
  state: {
    init: () => DecorationSet.empty,
    apply: (tr, before) => (tr.getMeta(marks) as DecorationSet | undefined) ?? before.map(tr.mapping, tr.doc),
  },
  props: { decorations: (state) => marks.getState(state) },
});

/** Whole hits; one can reach over several formats. */
export function findHits({ state }: EditorView, pattern: RegExp | undefined): Hit[] {
  if (!pattern) return [];
  const note = new NoteText(state.doc);
  return Array.from(note.text.matchAll(pattern), ({ 0: hit, index }) => ({
    from: note.position(index),
    to: note.position(index + hit.length - 1) + 1,
  }));
}

/** One of them can stand out. Without any the marks go. */
export function markHits(view: EditorView, found: readonly Hit[], current?: number): void {
  if (!found.length && marks.getState(view.state) === DecorationSet.empty) return;
  const decorations = found.map(({ from, to }, index) =>
    Decoration.inline(from, to, { nodeName: 'hl-s', ...(index === current && { class: 'current' }) }),
  );
  view.dispatch(view.state.tr.setMeta(marks, DecorationSet.create(view.state.doc, decorations)));
}

/** Where the marked hits stand now, in their order. */
export const markedHits = ({ state }: EditorView): Hit[] =>
  (marks.getState(state)?.find() ?? []).sort((a, b) => a.from - b.from);
