/*
 * Toggles bookmarks and removes marks, leaving the stored changes to the marks and annotating
 * objects. Removals go on only after a confirmed question, while toggling asks nothing but waits
 * until bookmarks are ready. Each action reads the unit, keys or bookmarks it needs before its
 * first await, since these can change during the wait.
 */
import { inject } from '@angular/core';
import { Dialogs } from '../../navigation/dialogs';
import { Texts } from '../../text.pipe';
import type { Annotating } from './annotating';
import type { ReadView, VerseKey } from './read-view';
import type { MarkKind } from './unit-marks';
import type { UserMarks } from './user-marks';
import type { VerseSelection } from './verse-selection';

/**
 * What the tools, the text and the menu beside it do with bookmarks, and with marks that go. A question is about the text
 * that was open when it was asked.
 */
export class MarkActions {
  private readonly dialogs = inject(Dialogs);
  private readonly texts = inject(Texts);

  constructor(
    private readonly view: ReadView,
    private readonly marks: UserMarks,
    private readonly annotating: Annotating,
    private readonly selection: VerseSelection,
  ) {}

  async bookmarkVerse(): Promise<void> {
    const seen = this.marks.bookmarks();
    const keys = this.selection.versesSelected();
    if (!(await this.marks.ready('bookmarks'))) return;
    // Cleared only once bookmarks are ready, so a refusal leaves the verses selected. The keys
    // were read above, before this empties the selection.
    this.selection.clear();
    await this.marks.toggleBookmarks(keys, seen);
  }

  async showBookmarkDelete(key: VerseKey): Promise<void> {
    const unit = this.view.unit();
    if (await this.sure('READ_DELETE_BOOKMARK')) await this.marks.removeBookmark(key, unit);
  }

  /** Those of the selected verses. */
  async removeAnnotation(): Promise<void> {
    const unit = this.view.unit()!;
    const keys = this.annotating.annotatedSelected();
    if (await this.sure('READ_DELETE_ANNOTATIONS')) await this.annotating.removeAnnotations(keys, unit);
  }

  async removeAll(kind: MarkKind): Promise<void> {
    const unit = this.view.unit()!;
    // The kind becomes part of the text key, as in SIDEMENU_DELETE_ALL_BOOKMARKS, so a new kind
    // needs such a text too.
    if (!(await this.sure(`SIDEMENU_DELETE_ALL_${kind.toUpperCase()}`))) return;
    if (kind === 'annotations') this.annotating.forget(unit);
    await this.marks.removeAll(kind, unit);
  }

  private sure(question: string): Promise<boolean> {
    return this.dialogs.confirmDelete(this.texts.get(question));
  }
}
