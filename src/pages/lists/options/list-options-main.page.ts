/*
 * Offers sorting, filters and deletion for the list whose kind is among the screen's parameters.
 * Sorting opens a further screen within the dialog. The other two close the dialog with their name
 * as its result, on which `toggleOptions` of the list then acts. Deletion is confirmed here
 * beforehand, as the list doesn't ask again.
 */
import { Component, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { type DialogOption, DialogOptions } from '../../../components/dialog-options';
import { Dialog, Dialogs } from '../../../components/navigation/dialogs';
import { Screen } from '../../../components/navigation/screen';
import { Texts } from '../../../components/text.pipe';
import { listFacts, type ListKind, listService } from '../list-kinds';

/** What can be done with a whole list. The dialog gives the choice; the list acts. */
@Component({
  selector: 'page-list-options-main',
  imports: [DialogOptions],
  template: `<dialog-options [titleKey]="facts.optionsTitle" [options]="options()" (picked)="pick($event)" />`,
})
export class ListOptionsMainPage {
  private readonly screen = inject(Screen);
  private readonly dialog = inject(Dialog);
  private readonly dialogs = inject(Dialogs);
  private readonly texts = inject(Texts);
  /**
   * Has to stand above `facts` and `sortingMode`, whose initialisers use it.
   */
  private readonly kind: ListKind = this.screen.params['kind'];
  protected readonly facts = listFacts[this.kind];
  /**
   * Fixed when the dialog opens: the list passes true when it has no category with entries, and
   * filter and deletion are then disabled.
   */
  private readonly noEntries: boolean = this.screen.params['noEntries'] ?? false;
  /**
   * Follows the service, so the label is up to date after a return from the sorting screen.
   */
  private readonly sortingMode = toSignal(listService(this.kind).sortingMode$);
  /**
   * Any value but `dateAsc` shows as 321, including undefined before a direction has arrived.
   */
  protected readonly options = computed((): DialogOption<'sorting' | 'filters' | 'delete'>[] => [
    {
      name: 'sorting',
      icon: 'general-sort',
      label: 'SORTING',
      chosen: this.sortingMode() === 'dateAsc' ? '123' : '321',
    },
    { name: 'filters', icon: 'funnel', label: 'GENERAL_FILTER', disabled: this.noEntries },
    { name: 'delete', icon: 'general-trashbin', label: this.facts.deleteAll, disabled: this.noEntries, danger: true },
  ]);

  /**
   * The question is asked only for `delete`, since the check for `filters` comes first. If the
   * user declines, nothing is closed and the options remain.
   */
  protected async pick(option: 'sorting' | 'filters' | 'delete'): Promise<void> {
    if (option === 'sorting') await this.screen.push(`${this.kind}-home-options-sorting`, { kind: this.kind });
    else if (option === 'filters' || (await this.sure())) await this.dialog.close(option);
  }

  private sure(): Promise<boolean> {
    return this.dialogs.confirmDelete(this.texts.get(this.facts.confirmDeleteAll));
  }
}
