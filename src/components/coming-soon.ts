import { Component, input } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { MenuButton } from './menu-button';
import { TextPipe } from './text.pipe';

/** A section that has its place in the menus and no function yet. */
@Component({
  selector: 'coming-soon',
  imports: [IonContent, IonHeader, IonIcon, IonTitle, IonToolbar, MenuButton, TextPipe],
  host: { class: 'ion-page' },
  styles: `
    .notice {
      display: flex;
      flex-direction: column;
      align-items: center;
      justify-content: center;
      min-height: 100%;
      color: var(--ion-color-medium);
    }
    ion-icon {
      --ionicon-stroke-width: 18px;
      font-size: 72px;
      color: var(--ion-color-primary);
      opacity: 0.55;
    }
  `,
  template: `
    <ion-header>
      <ion-toolbar>
        <menu-button />
        <ion-title>{{ title() | text }}</ion-title>
      </ion-toolbar>
    </ion-header>
    <ion-content>
      <div class="notice">
        <ion-icon [name]="icon()" aria-hidden="true" />
        <p>{{ 'GENERAL_COMING_SOON' | text }}</p>
      </div>
    </ion-content>
  `,
})
export class ComingSoon {
  /** Key of the section's title. */
  readonly title = input.required<string>();
  readonly icon = input.required<string>();
}
