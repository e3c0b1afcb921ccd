import { inject, signal } from '@angular/core';
import type { Stretch } from '../../../services/mark-text';
import { HighlightsService } from '../../../usercontent/highlights';
import { cleanMarkup } from '../../clean-markup';
import { highlighted } from './highlight-markup';
import type { Highlight, ReadView, VerseKey } from './read-view';
import { stretches } from './text-positions';
import type { UserMarks } from './user-marks';
import type { VerseSelection } from './verse-selection';

const wholeVerse: Stretch = { start: 0, end: Infinity };

/** Colours the selected text, or else the selected verses. */
export class Highlighting {
  private readonly highlightsService = inject(HighlightsService);
  /** The selected stretches, by the verse's key as text. */
  readonly ranges = signal<ReadonlyMap<string, Stretch>>(new Map());

  constructor(
    private readonly view: ReadView,
    private readonly selection: VerseSelection,
    private readonly marks: UserMarks,
  ) {}

  /** Follows the text selection of the document. */
  capture(): void {
    const selection = getSelection();
    const range = selection && !selection.isCollapsed && selection.rangeCount ? selection.getRangeAt(0) : undefined;
    const found = range ? stretches(range, this.view.texts()) : new Map<string, Stretch>();
    if (found.size) this.selection.clear();
    if (found.size || this.ranges().size) this.ranges.set(found);
  }

  /** A colour from 0 to 4, or -1 to take the colours away. */
  async highlightText(colour: number): Promise<void> {
    const chosen = this.chosen();
    if (!(await this.marks.ready('highlights'))) return;
    this.close();
    // What was coloured is to be seen.
    if (!this.highlightsService.visible) this.highlightsService.visible = true;
    const changed = new Map<VerseKey, Highlight>();
    for (const [key, stretch] of chosen)
      changed.set(key, highlighted(cleanMarkup(this.view.source(key)), stretch, colour));
    await this.marks.highlight(changed);
  }

  close(): void {
    getSelection()?.removeAllRanges();
    this.ranges.set(new Map());
    this.selection.clear();
  }

  /** Words chosen in one text have no place in the next. */
  forget(): void {
    if (this.ranges().size) this.close();
  }

  private chosen(): [VerseKey, Stretch][] {
    const verses = this.selection.versesSelected();
    if (verses.length) return verses.map((key) => [key, wholeVerse]);
    const ranges = this.ranges();
    return [...(this.view.unit()?.verses.keys() ?? [])].flatMap((key) => {
      const stretch = ranges.get(String(key));
      return stretch ? [[key, stretch] as [VerseKey, Stretch]] : [];
    });
  }
}
