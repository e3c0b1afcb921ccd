import { Component, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import type { BehaviorSubject } from 'rxjs';
import { type DialogOption, DialogOptions } from '../../../components/dialog-options';
import { Dialog, Dialogs } from '../../../components/navigation/dialogs';
import { Screen } from '../../../components/navigation/screen';
import { Texts } from '../../../components/text.pipe';
import { type NotesOrder, sortings } from '../sorting';

/** The list of categories, or that of notes. */
export type NotesList = 'home' | 'category';

/** What can be done with a whole list: search it, sort it, delete all of it. It gives the choice; the list acts. */
@Component({
  selector: 'page-notes-options-main',
  imports: [DialogOptions],
  template: `<dialog-options [titleKey]="keys + 'OPTIONS'" [options]="options()" (picked)="pick($event)" />`,
})
export class NotesOptionsMainPage {
  private readonly screen = inject(Screen);
  private readonly dialog = inject(Dialog);
  private readonly dialogs = inject(Dialogs);
  private readonly texts = inject(Texts);
  private readonly list: NotesList = this.screen.params['list'];
  protected readonly keys = this.list === 'home' ? 'NOTES_' : 'NOTES_CATEGORY_';
  /** Nothing is there to search or to delete. */
  private readonly noEntries: boolean = this.screen.params['noEntries'];
  private readonly sortingMode: BehaviorSubject<NotesOrder> = this.screen.params['sortingMode'];
  private readonly chosen = toSignal(this.sortingMode);
  protected readonly options = computed((): DialogOption<'search' | 'sorting' | 'delete'>[] => [
    { name: 'search', icon: 'search', label: 'GENERAL_SEARCH', disabled: this.noEntries },
    { name: 'sorting', icon: 'general-sort', label: 'GENERAL_SORTING', chosen: this.sortingModeVisible() },
    {
      name: 'delete',
      icon: 'general-trashbin',
      label: `${this.keys}DELETE_ALL`,
      disabled: this.noEntries,
      danger: true,
    },
  ]);

  protected async pick(option: 'search' | 'sorting' | 'delete'): Promise<void> {
    if (option === 'search') this.dismiss('search');
    if (option === 'sorting')
      await this.screen.push(`notes-${this.list}-options-sorting`, { sortingMode: this.sortingMode });
    if (option === 'delete') await this.deleteAll();
  }

  private dismiss(value: 'search' | 'delete'): void {
    void this.dialog.close(value);
  }

  private async deleteAll(): Promise<void> {
    if (await this.dialogs.confirmDelete(this.texts.get(`${this.keys}CONFIRM_DELETE_ALL`))) this.dismiss('delete');
  }

  private sortingModeVisible(): string {
    return sortings.find(({ mode }) => mode === this.chosen())!.label;
  }
}
