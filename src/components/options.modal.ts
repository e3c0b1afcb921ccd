import { type AfterViewInit, Component, inject, viewChild } from '@angular/core';
import { IonNav } from '@ionic/angular/ion-nav';
import { Dialog } from './navigation/dialogs';
import type { PageName } from './navigation/pages';
import { Stack } from './navigation/stack';

/** The options of a list, with screens of their own. `main` names the first one, which gets the same parameters. */
@Component({
  selector: 'page-options',
  host: { class: 'ion-page low' },
  imports: [IonNav, Stack],
  template: `<ion-nav stack></ion-nav>`,
})
export class OptionsModal implements AfterViewInit {
  private readonly params = inject(Dialog).params;
  private readonly stack = viewChild.required(Stack);

  ngAfterViewInit(): void {
    void this.stack().push(this.params['main'] as PageName, this.params, false);
  }
}
