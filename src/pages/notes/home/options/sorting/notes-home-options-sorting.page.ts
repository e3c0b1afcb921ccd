/*
 * Lets the user choose how the categories are sorted; the sortings, the chosen one and the
 * handling of a change are all inherited.
 */
import { Component } from '@angular/core';
import { SortingChoice } from '../../../../../components/sorting-choice';
import { OptionsSorting } from '../../../options/options-sorting';

@Component({
  selector: 'page-notes-home-options-sorting',
  imports: [SortingChoice],
  template: `<sorting-choice [sortings]="sortings" [chosen]="chosen()" (picked)="onSortingModeChanged($event)" />`,
})
export class NotesHomeOptionsSortingPage extends OptionsSorting {}
