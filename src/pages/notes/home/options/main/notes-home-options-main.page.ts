/*
 * First page of the options dialog for the list of categories. It hands its texts and the name of
 * its sorting page to the shared options logic, which supplies the options and handles the picked
 * one.
 */
import { Component } from '@angular/core';
import { DialogOptions } from '../../../../../components/dialog-options';
import { OptionsMain } from '../../../options/options-main';

@Component({
  selector: 'page-notes-home-options-main',
  imports: [DialogOptions],
  template: `<dialog-options [titleKey]="facts.title" [options]="options()" (picked)="pick($event)" />`,
})
export class NotesHomeOptionsMainPage extends OptionsMain {
  constructor() {
    super({
      title: 'NOTES_OPTIONS',
      deleteAll: 'NOTES_DELETE_ALL',
      confirmDeleteAll: 'NOTES_CONFIRM_DELETE_ALL',
      sortingPage: 'notes-home-options-sorting',
    });
  }
}
