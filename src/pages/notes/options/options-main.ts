import { computed, Directive, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import type { BehaviorSubject } from 'rxjs';
import type { DialogOption } from '../../../components/dialog-options';
import { Dialog, Dialogs } from '../../../components/navigation/dialogs';
import type { PageName } from '../../../components/navigation/pages';
import { Screen } from '../../../components/navigation/screen';
import { Texts } from '../../../components/text.pipe';
import { type SortingMode, sortings } from '../sorting';

/** Texts are given by their keys. */
interface OptionsFacts {
  title: string;
  deleteAll: string;
  confirmDeleteAll: string;
  sortingPage: PageName;
}

/** What can be done with a whole list: search it, sort it, delete all of it. It gives the choice; the list acts. */
@Directive()
export abstract class OptionsMain {
  private readonly screen = inject(Screen);
  private readonly dialog = inject(Dialog);
  private readonly dialogs = inject(Dialogs);
  private readonly texts = inject(Texts);
  /** Nothing is there to search or to delete. */
  private readonly noEntries: boolean = this.screen.params['noEntries'];
  private readonly sortingMode: BehaviorSubject<SortingMode> = this.screen.params['sortingMode'];
  private readonly chosen = toSignal(this.sortingMode);
  protected readonly options = computed((): DialogOption<'search' | 'sorting' | 'delete'>[] => [
    { name: 'search', icon: 'search', label: 'GENERAL_SEARCH', disabled: this.noEntries },
    { name: 'sorting', icon: 'general-sort', label: 'GENERAL_SORTING', chosen: this.sortingModeVisible() },
    { name: 'delete', icon: 'general-trashbin', label: this.facts.deleteAll, disabled: this.noEntries, danger: true },
  ]);

  constructor(protected readonly facts: OptionsFacts) {}

  protected async pick(option: 'search' | 'sorting' | 'delete'): Promise<void> {
    if (option === 'search') this.dismiss('search');
    if (option === 'sorting') await this.screen.push(this.facts.sortingPage, { sortingMode: this.sortingMode });
    if (option === 'delete') await this.deleteAll();
  }

  private dismiss(value: 'search' | 'delete'): void {
    void this.dialog.close(value);
  }

  private async deleteAll(): Promise<void> {
    if (await this.dialogs.confirmDelete(this.texts.get(this.facts.confirmDeleteAll))) this.dismiss('delete');
  }

  private sortingModeVisible(): string {
    return sortings.find(({ mode }) => mode === this.chosen())!.label;
  }
}
