/*
 * Ties the list by days to the kind `history` and tells it how to delete everything. A failure of
 * that call is reported by the base class, not here.
 */
import { Component, inject } from '@angular/core';
import { HistoryService } from '../../usercontent/history';
import { DateList } from './date-list';
import { ListFrame } from './list-frame';

/** The texts that the reader has opened. */
@Component({
  selector: 'page-history',
  imports: [ListFrame],
  template: `<list-frame [list]="this" />`,
})
export class HistoryPage extends DateList {
  private readonly historyService = inject(HistoryService);

  constructor() {
    super('history');
  }

  protected deleteAll(): Promise<void> {
    return this.historyService.deleteAllHistoryEntries();
  }
}
