import { Component, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { Dialog } from './navigation/dialogs';
import { ControlNamePipe, TextPipe } from './text.pipe';

/** The first bar of a dialog: a button that closes it without a choice, and the title. Further bars follow inside. */
@Component({
  selector: 'dialog-header',
  imports: [ControlNamePipe, IonButton, IonButtons, IonHeader, IonIcon, IonTitle, IonToolbar, TextPipe],
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-buttons slot="start">
          <ion-button [attr.aria-label]="'close' | controlName" (click)="dialog.close()">
            <ion-icon slot="icon-only" name="general-close" aria-hidden="true" />
          </ion-button>
        </ion-buttons>
        <ion-title
          ><span>{{ titleKey() | text }}</span></ion-title
        >
      </ion-toolbar>
      <ng-content />
    </ion-header>
  `,
  styles: `
    span {
      display: inline-block;
      max-width: 100%;
      line-height: 1.2;
      white-space: normal;
    }
  `,
})
export class DialogHeader {
  protected readonly dialog = inject(Dialog);
  readonly titleKey = input.required<string>();
}
