import { DestroyRef, inject } from '@angular/core';
import { type CategoryKey, type ContentParams, unitKey } from '../../../services/content-address';
import { LoggerService } from '../../../services/logger';
import { HistoryService } from '../../../usercontent/history';
import type { ReadUnit, VerseKey } from './read-view';

/** Milliseconds of reading that make a visit. */
const visitAfter = 5000;

/** Tells the history what was read, and not what was only turned past. */
export class ReadingVisit {
  private readonly history = inject(HistoryService);
  private readonly logger = inject(LoggerService);
  private timer?: ReturnType<typeof setTimeout>;
  private last = '';

  constructor(private readonly category: CategoryKey) {
    inject(DestroyRef).onDestroy(() => clearTimeout(this.timer));
  }

  /** Of the verse at which the text was opened, when there is one. */
  begin({ moduleId, params }: ReadUnit, verseNumber: VerseKey | undefined): void {
    const unit = unitKey(this.category, moduleId, params);
    // An update has only renewed the text that is being read.
    if (unit === this.last && verseNumber === undefined) return;
    this.last = unit;
    clearTimeout(this.timer);
    this.timer = setTimeout(() => {
      const place = { ...params, verseNumber } as ContentParams;
      this.history.addToHistory(this.category, moduleId, place).catch((e: unknown) => this.logger.error(e));
    }, visitAfter);
  }
}
