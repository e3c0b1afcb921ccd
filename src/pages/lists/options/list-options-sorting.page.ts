/*
 * Shows both directions and writes the picked one to the service of the kind named in the
 * parameters. The list subscribes to that same service, so nothing is handed back through the
 * dialog.
 */
import { Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { Screen } from '../../../components/navigation/screen';
import { type Sorting, SortingChoice } from '../../../components/sorting-choice';
import type { DateOrder } from '../../../usercontent/listing';
import { type ListKind, listService } from '../list-kinds';

/** Chooses the direction of the list behind the dialog, which follows at once. */
@Component({
  selector: 'page-list-options-sorting',
  imports: [SortingChoice],
  template: `<sorting-choice [sortings]="sortings" [chosen]="chosen()" (picked)="onSortingModeChanged($event)" />`,
})
export class ListOptionsSortingPage {
  private readonly screen = inject(Screen);
  private readonly service = listService(this.screen.params['kind'] as ListKind);
  protected readonly chosen = toSignal(this.service.sortingMode$);
  /**
   * `dateAsc` begins with the oldest entries and `dateDesc` with the newest.
   */
  protected readonly sortings: readonly Sorting<DateOrder>[] = [
    { mode: 'dateAsc', label: '123', text: 'SORTING_123' },
    { mode: 'dateDesc', label: '321', text: 'SORTING_321' },
  ];

  protected onSortingModeChanged(mode: DateOrder): void {
    // Stored before the screen closes, so the one beneath can already show the new direction.
    this.service.sortingMode = mode;
    void this.screen.close();
  }
}
