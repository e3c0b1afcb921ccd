import { Component, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { ControlNamePipe } from './text.pipe';

/** Stands in for what is still being loaded, or couldn't be: then the user can try again. */
@Component({
  selector: 'loading-state',
  imports: [ControlNamePipe, IonButton, IonIcon, IonSpinner],
  template: `
    @if (failed()) {
      <ion-button fill="clear" [attr.aria-label]="'retry' | controlName" (click)="retry.emit()">
        <ion-icon slot="icon-only" name="general-refresh" aria-hidden="true" />
      </ion-button>
    } @else {
      <ion-spinner />
    }
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      justify-content: center;
      min-height: 60%;
    }
  `,
})
export class LoadingState {
  readonly failed = input(false);
  readonly retry = output();
}
