import type { Node, ResolvedPos } from 'prosemirror-model';
import { Selection, TextSelection } from 'prosemirror-state';
import { depthOfQuotation, isAcross } from '../../src/pages/notes/edit/document/places';
import { isLabel } from '../../src/pages/notes/edit/document/schema';
import { OpenNote } from '../../src/pages/notes/edit/open-note';
import type { NewNote, OpenedNote } from '../../src/usercontent/notes/note';
import type { NotesService } from '../../src/usercontent/notes/notes';

export * from '../../src/pages/notes/edit/document/format';
export * from '../../src/pages/notes/edit/document/hits';
export { markup, opened } from '../../src/pages/notes/edit/document/markup';
export * from '../../src/pages/notes/edit/document/merge';
export * from '../../src/pages/notes/edit/document/note-editor';

export const nothing = () => {};
const action = { name: '', run: nothing };
export const actions = { qs: action, qp: action, qd: action };

/** An element for an editor, with the looks of the real one. */
export function newPlace(): HTMLElement {
  const place = document.createElement('div');
  place.className = 'editor';
  document.querySelector('page-notes-edit')!.append(place);
  return place;
}

/** One note that several windows have open. */
export class SharedNote {
  readonly windows: OpenNote[] = [];

  constructor(private stored: OpenedNote) {}

  get html(): string {
    return this.stored.html;
  }

  async open(): Promise<OpenNote> {
    const notes = {
      getNote: async () => this.stored,
      rewriteNote: async (note: NewNote, lastChange?: number) => {
        if (lastChange !== this.stored.timestamp) return undefined;
        return (this.stored = { ...note, timestamp: this.stored.timestamp + 1 });
      },
      forgetUnsaved: nothing,
    } as Partial<NotesService> as NotesService;
    const screen = { scroll: 0, untitled: 'Untitled', titleInUse: false, show: nothing, textChanged: nothing };
    const failed = (e: unknown) => console.error(e);
    const note = new OpenNote(notes, { ...screen, written: nothing, gone: nothing, failed }, 'one');
    note.show(newPlace(), actions, await note.saving.open());
    this.windows.push(note);
    return note;
  }

  /** Everything is stored, and every window knows it. */
  async settle(): Promise<void> {
    for (const { saving } of [...this.windows, ...this.windows]) {
      await saving.flush();
      await saving.refresh();
    }
  }

  close(): void {
    for (const { editor, saving } of this.windows) {
      void saving.flush();
      editor.view.dom.remove();
      editor.destroy();
    }
  }
}

export const shareNote = (html: string) =>
  new SharedNote({ title: 'Note', category: 0, html, scroll: 0, timestamp: 1 });

/** What can be seen of a note, line by line. */
export function linesOf(doc: Node): string[] {
  const lines: string[] = [];
  doc.descendants((node) => {
    if (node.isTextblock && !isLabel(node)) {
      const text = node.textBetween(0, node.content.size, '', ({ type }) => (type.name === 'br' ? '\n' : ''));
      lines.push(...text.split('\n'));
    }
    return !node.isTextblock;
  });
  // A note without a text is stored as an empty one.
  return lines.some((line) => line) ? lines : [];
}
export const between = ($anchor: ResolvedPos, $head: ResolvedPos) => TextSelection.between($anchor, $head);
export const atEnd = (doc: Node) => Selection.atEnd(doc);
/** Whether a text put there becomes part of a quotation. */
export const isQuoted = ({ $from, $to }: Selection) => depthOfQuotation($from) > 0 && !isAcross($from, $to);
export * from '../../src/pages/notes/edit/document/places';
