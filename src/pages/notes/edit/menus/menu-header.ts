/*
 * Draws the top bar of a side menu, with a button that closes the menu, a translated title and a
 * slot for the parent's own buttons. It keeps no state: closing goes straight to the injected
 * SideMenu.
 */
import { Component, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { SideMenu } from '../../../../components/navigation/side-menu';
import { ControlNamePipe, TextPipe } from '../../../../components/text.pipe';

/** The bar of a side menu; what stands inside comes to its end. */
@Component({
  selector: 'menu-header',
  imports: [ControlNamePipe, IonButton, IonButtons, IonHeader, IonIcon, IonTitle, IonToolbar, TextPipe],
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-buttons slot="start">
          <ion-button [attr.aria-label]="'close' | controlName" (click)="menu.close()">
            <ion-icon slot="icon-only" name="general-close" aria-hidden="true" />
          </ion-button>
        </ion-buttons>
        <ion-title>{{ titleKey() | text }}</ion-title>
        <ion-buttons slot="end"><ng-content /></ion-buttons>
      </ion-toolbar>
    </ion-header>
  `,
})
export class MenuHeader {
  /**
   * Not private, because the template calls it.
   */
  protected readonly menu = inject(SideMenu);
  /**
   * The key of a text, not the text itself: the pipe in the template looks it up. Angular reports
   * an error at build time if a parent leaves it out.
   */
  readonly titleKey = input.required<string>();
}
