import { Component, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonIcon } from '@ionic/angular/ion-icon';
import { ControlNamePipe, TextPipe } from '../../text.pipe';

/** The buttons at the end of a read page's header. */
@Component({
  selector: 'read-quick-access',
  imports: [ControlNamePipe, IonButton, IonButtons, IonIcon, TextPipe],
  template: `
    <ion-buttons>
      <ion-button [attr.aria-label]="'READ_MORE_TEXT_SETTINGS' | text" (click)="toggleTextSettings.emit($event)">
        <ion-icon slot="icon-only" name="txt-fontsize" aria-hidden="true" />
      </ion-button>
      <ion-button [attr.aria-label]="'more' | controlName" (click)="toggleMorePopover.emit($event)">
        <ion-icon slot="icon-only" name="header-more" aria-hidden="true" />
      </ion-button>
    </ion-buttons>
  `,
})
export class ReadQuickAccessComponent {
  readonly toggleTextSettings = output<Event>();
  readonly toggleMorePopover = output<Event>();
}
