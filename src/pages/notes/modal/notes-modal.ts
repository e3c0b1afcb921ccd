import { type AfterViewInit, Component, inject, viewChild } from '@angular/core';
import { IonNav } from '@ionic/angular/ion-nav';
import type { BackButtonEventDetail } from '@ionic/core';
import { Dialog } from '../../../components/navigation/dialogs';
import { Stack } from '../../../components/navigation/stack';

const abovePriorityOfDialogs = 101;

/** The way to a place in a note, step by step. Its last step closes the dialog with a `NotesModalResult`. */
@Component({
  selector: 'page-notes-modal',
  host: { class: 'ion-page low', '(document:ionBackButton)': 'goBack($any($event).detail)' },
  imports: [IonNav, Stack],
  template: `<ion-nav stack></ion-nav>`,
})
export class NotesModal implements AfterViewInit {
  private readonly dialog = inject(Dialog);
  private readonly stack = viewChild.required(Stack);

  /** A phone's Back button leads to the step before, and only from the first one out of the dialog. */
  protected goBack({ register }: BackButtonEventDetail): void {
    const steps = this.stack().screens();
    if (steps.length > 1) register(abovePriorityOfDialogs, () => void steps.at(-1)!.close());
  }

  ngAfterViewInit(): void {
    void this.stack().push('notes-modal-options', this.dialog.params, false);
  }
}
