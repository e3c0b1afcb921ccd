/*
 * Gives the option pages a navigation stack of their own inside the dialog.
 */
import { Component } from '@angular/core';
import { IonNav } from '@ionic/angular/ion-nav';
import { Stack } from '../../../../components/navigation/stack';
import { OptionsModal } from '../../options/options-modal';

/** Options of the list of notes. */
@Component({
  selector: 'page-notes-category-options',
  host: { class: 'ion-page' },
  imports: [IonNav, Stack],
  template: `<ion-nav stack></ion-nav>`,
})
export class NotesCategoryOptionsModal extends OptionsModal {
  /**
   * The category page passes the same name as main when it opens this dialog.
   */
  protected readonly main = 'notes-category-options-main';
}
