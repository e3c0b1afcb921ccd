/*
 * Holds the inner navigation of the options dialog and puts the first screen on it, passing the
 * dialog's parameters on unchanged; that screen reads `kind` and `noEntries` from them.
 */
import { type AfterViewInit, Component, inject, viewChild } from '@angular/core';
import { IonNav } from '@ionic/angular/ion-nav';
import { Dialog } from '../../../components/navigation/dialogs';
import { Stack } from '../../../components/navigation/stack';
import type { ListKind } from '../list-kinds';

/** The options of each of the five lists, with screens of their own. */
@Component({
  selector: 'page-list-options',
  host: { class: 'ion-page' },
  imports: [IonNav, Stack],
  template: `<ion-nav stack></ion-nav>`,
})
export class ListOptionsModal implements AfterViewInit {
  private readonly params = inject(Dialog).params;
  private readonly stack = viewChild.required(Stack);

  /**
   * Not earlier, because the stack is a view child.
   */
  ngAfterViewInit(): void {
    void this.stack().push(`${this.params['kind'] as ListKind}-home-options-main`, this.params, false);
  }
}
