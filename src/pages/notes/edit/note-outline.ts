import { signal } from '@angular/core';
import type { NotesService } from '../../../usercontent/notes/notes';
import type { QuotationEntry } from '../../../usercontent/notes/quotations';
import { lineMarkup, moveQuotation, type Placed, quotationMarkup, quotationsIn, sectionsIn } from './document/contents';
import type { OpenNote } from './open-note';

/** The sections and quotations of the open note, for the side menus. */
export class NoteOutline {
  /** The markup of each heading. */
  readonly sections = signal<readonly string[]>([]);
  readonly quotations = signal<readonly QuotationEntry[]>([]);
  readonly reordering = signal(false);

  constructor(
    private readonly note: OpenNote,
    private readonly notes: NotesService,
    private readonly scrollTo: (position: number) => void,
    readonly editMode: () => boolean,
  ) {}

  refresh(): void {
    const { doc } = this.note.editor;
    this.sections.set(sectionsIn(doc).map(({ node }) => lineMarkup(node)));
    this.quotations.set(quotationsIn(doc).map((quotation) => this.entry(quotation)));
  }

  scrollToHeading(index: number): void {
    this.show(sectionsIn(this.note.editor.doc)[index]);
  }

  scrollToQuotation(index: number): void {
    this.show(quotationsIn(this.note.editor.doc)[index]);
  }

  startReorder(): void {
    this.reordering.set(true);
  }

  endReorder(): void {
    this.reordering.set(false);
  }

  reorderQuotations({ from, to }: { from: number; to: number }): void {
    this.note.change(moveQuotation(from, to));
    this.refresh();
  }

  private show(placed: Placed | undefined): void {
    if (placed) this.scrollTo(placed.position);
  }

  /** A quotation whose link can't be read has its place in the list all the same. */
  private entry({ node }: Placed): QuotationEntry {
    const [entry] = this.notes.getNoteQuotations(quotationMarkup(node));
    return entry ?? { category: 'bible', reference: node.textContent.slice(0, 80) };
  }
}
