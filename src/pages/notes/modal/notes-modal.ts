import { type AfterViewInit, Component, inject, viewChild } from '@angular/core';
import { IonNav } from '@ionic/angular/ion-nav';
import { Dialog } from '../../../components/navigation/dialogs';
import { Stack } from '../../../components/navigation/stack';

/** The way to a place in a note, step by step. Its last step closes the dialog with a `NotesModalResult`. */
@Component({
  selector: 'page-notes-modal',
  host: { class: 'ion-page low' },
  imports: [IonNav, Stack],
  template: `<ion-nav stack></ion-nav>`,
})
export class NotesModal implements AfterViewInit {
  private readonly dialog = inject(Dialog);
  private readonly stack = viewChild.required(Stack);

  ngAfterViewInit(): void {
    void this.stack().push('notes-modal-options', this.dialog.params, false);
  }
}
