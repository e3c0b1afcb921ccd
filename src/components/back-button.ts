import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonIcon } from '@ionic/angular/ion-icon';
import { Screen } from './navigation/screen';
import { ControlNamePipe } from './text.pipe';

/** Closes the screen in whose header it stands. (The framework's own brings a whole router along.) */
@Component({
  selector: 'back-button',
  imports: [ControlNamePipe, IonButton, IonButtons, IonIcon],
  host: { slot: 'start' },
  template: `
    <ion-buttons>
      <ion-button (click)="screen.close()" [attr.aria-label]="'back' | controlName">
        <ion-icon slot="icon-only" name="general-arrow-left" aria-hidden="true" />
      </ion-button>
    </ion-buttons>
  `,
})
export class BackButton {
  protected readonly screen = inject(Screen);
}
