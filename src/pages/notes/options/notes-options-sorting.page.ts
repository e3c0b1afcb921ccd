import { Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import type { BehaviorSubject } from 'rxjs';
import { Screen } from '../../../components/navigation/screen';
import { SortingChoice } from '../../../components/sorting-choice';
import { type NotesOrder, sortings } from '../sorting';

/** Chooses the order of the list behind the dialog, which follows at once. */
@Component({
  selector: 'page-notes-options-sorting',
  imports: [SortingChoice],
  template: `<sorting-choice [sortings]="sortings" [chosen]="chosen()" (picked)="onSortingModeChanged($event)" />`,
})
export class NotesOptionsSortingPage {
  private readonly screen = inject(Screen);
  private readonly sortingMode: BehaviorSubject<NotesOrder> = this.screen.params['sortingMode'];
  protected readonly chosen = toSignal(this.sortingMode);
  protected readonly sortings = sortings;

  protected onSortingModeChanged(mode: NotesOrder): void {
    this.sortingMode.next(mode);
    void this.screen.close();
  }
}
