import { Component, input } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { BackButton } from '../../../../../components/back-button';
import { SafeHtmlPipe } from '../../../../../components/safe-html.pipe';

/** A page with one card, named by the title of a text. */
@Component({
  selector: 'media-frame',
  imports: [BackButton, IonContent, IonHeader, IonTitle, IonToolbar, SafeHtmlPipe],
  host: { class: 'ion-page' },
  template: `
    <ion-header>
      <ion-toolbar>
        <back-button />
        <ion-title><span [innerHTML]="title() | safeHtml"></span></ion-title>
      </ion-toolbar>
    </ion-header>
    <ion-content class="ground">
      <div class="column">
        <section class="card"><ng-content /></section>
      </div>
    </ion-content>
  `,
})
export class MediaFrame {
  /** May hold markup. */
  readonly title = input.required<string>();
}
