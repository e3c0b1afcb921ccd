import { Plugin, PluginKey } from 'prosemirror-state';
import { Decoration, DecorationSet, type EditorView } from 'prosemirror-view';
import { NoteText } from './note-text';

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

/** Marks whole hits; one can reach over several formats. Without a pattern the marks go. */
export function markHits(view: EditorView, pattern?: RegExp): void {
  const { doc, tr } = view.state;
  if (!pattern && marks.getState(view.state) === DecorationSet.empty) return;
  const note = pattern && new NoteText(doc);
  const found = Array.from(note?.text.matchAll(pattern!) ?? [], ({ 0: hit, index }) =>
    Decoration.inline(note!.position(index), note!.position(index + hit.length - 1) + 1, { nodeName: 'hl-s' }),
  );
  view.dispatch(tr.setMeta(marks, DecorationSet.create(doc, found)));
}

/** Where the hits begin, in their order. */
export const hitPlaces = ({ state }: EditorView): number[] =>
  (marks.getState(state)?.find() ?? []).map(({ from }) => from).sort((a, b) => a - b);
