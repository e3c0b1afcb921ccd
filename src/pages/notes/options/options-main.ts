import { Directive, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { type BehaviorSubject, map } from 'rxjs';
import { Dialog, Dialogs } from '../../../components/navigation/dialogs';
import type { PageName } from '../../../components/navigation/pages';
import { Screen } from '../../../components/navigation/screen';
import { Texts } from '../../../components/text.pipe';
import { type Sorting, sortings } from '../sorting';

/** Texts are given by their keys. */
export interface OptionsFacts {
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
  protected readonly noEntries: boolean = this.screen.params['noEntries'];
  private readonly sortingMode: BehaviorSubject<Sorting> = this.screen.params['sortingMode'];
  protected readonly sortingModeVisible = toSignal(this.sortingMode.pipe(map((mode) => sortings[mode].label)));

  constructor(protected readonly facts: OptionsFacts) {}

  dismiss(value?: 'search' | 'delete'): void {
    void this.dialog.close(value);
  }

  toggleSearch(): void {
    if (!this.noEntries) this.dismiss('search');
  }

  toggleSorting(): void {
    void this.screen.push(this.facts.sortingPage, { sortingMode: this.sortingMode });
  }

  async deleteAll(): Promise<void> {
    if (this.noEntries) return;
    if (await this.dialogs.confirmDelete(this.texts.get(this.facts.confirmDeleteAll))) this.dismiss('delete');
  }
}
