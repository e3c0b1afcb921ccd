/*
 * Lists the options for the notes of a category and passes the picked one to the inherited code.
 * OptionsMain does the work; this class only supplies its texts and the name of the sorting page.
 */
import { Component } from '@angular/core';
import { DialogOptions } from '../../../../../components/dialog-options';
import { OptionsMain } from '../../../options/options-main';

@Component({
  selector: 'page-notes-category-options-main',
  imports: [DialogOptions],
  template: `<dialog-options [titleKey]="facts.title" [options]="options()" (picked)="pick($event)" />`,
})
export class NotesCategoryOptionsMainPage extends OptionsMain {
  constructor() {
    super({
      title: 'NOTES_CATEGORY_OPTIONS',
      deleteAll: 'NOTES_CATEGORY_DELETE_ALL',
      confirmDeleteAll: 'NOTES_CATEGORY_CONFIRM_DELETE_ALL',
      sortingPage: 'notes-category-options-sorting',
    });
  }
}
