import { Component, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { SideMenu } from './navigation/side-menu';
import { SafeHtmlPipe } from './safe-html.pipe';
import { ControlNamePipe } from './text.pipe';

/** The bar of a side menu. Its buttons stand inside, and so may a second bar. */
@Component({
  selector: 'menu-header',
  imports: [ControlNamePipe, IonButton, IonButtons, IonHeader, IonIcon, IonTitle, IonToolbar, SafeHtmlPipe],
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-buttons slot="start">
          <ion-button [attr.aria-label]="'close' | controlName" (click)="menu.close()">
            <ion-icon slot="icon-only" name="general-close" aria-hidden="true" />
          </ion-button>
        </ion-buttons>
        <ion-title><span [innerHTML]="title() | safeHtml"></span></ion-title>
        <ion-buttons slot="end"><ng-content /></ion-buttons>
      </ion-toolbar>
      <ng-content select="ion-toolbar" />
    </ion-header>
  `,
})
export class MenuHeader {
  protected readonly menu = inject(SideMenu);
  /** May hold markup. */
  readonly title = input.required<string>();
}
