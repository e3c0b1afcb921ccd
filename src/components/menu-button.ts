import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonIcon } from '@ionic/angular/ion-icon';
import { MenuController } from '@ionic/angular/menu-controller';
import { BrowserService } from '../services/browser';
import { ControlNamePipe } from './text.pipe';

/** Opens and closes the left menu; stands at the start of the header of a tab's first screen. */
@Component({
  selector: 'menu-button',
  imports: [IonButton, IonButtons, IonIcon, ControlNamePipe],
  host: { slot: 'start', '[class.menu-icon]': 'browser' },
  template: `
    <ion-buttons>
      <ion-button (click)="toggle()" [attr.aria-label]="'menu' | controlName">
        <ion-icon slot="icon-only" name="header-burger" aria-hidden="true" />
      </ion-button>
    </ion-buttons>
  `,
})
export class MenuButton {
  private readonly menus = inject(MenuController);
  protected readonly browser = inject(BrowserService).browser;

  protected toggle(): void {
    void this.menus.toggle('appMenu');
  }
}
