import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';

/** Tells at a glance what the user has made of the open text. */
@Component({
  selector: 'read-indicators',
  imports: [IonIcon],
  host: { 'aria-hidden': 'true' },
  template: `
    @if (annotations()) {
      <ion-icon name="create" />
    }
    @if (bookmarks()) {
      <ion-icon name="nav-bookmarks" />
    }
    @if (highlights()) {
      <ion-icon name="nav-highlights" />
    }
    @if (read()) {
      <ion-icon name="header-tick" />
    }
  `,
  styles: `
    :host {
      display: flex;
      gap: 6px;
      font-size: 16px;
      opacity: 0.75;
    }
  `,
})
export class ReadIndicatorsComponent {
  readonly annotations = input(false);
  readonly bookmarks = input(false);
  readonly highlights = input(false);
  readonly read = input(false);
}
