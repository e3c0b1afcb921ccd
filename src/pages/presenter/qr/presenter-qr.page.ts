import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { toDataURL } from 'qrcode';
import { Dialog } from '../../../components/navigation/dialogs';
import { ControlNamePipe } from '../../../components/text.pipe';

/** A link for the cameras of other devices. */
@Component({
  selector: 'page-presenter-qr',
  host: { class: 'ion-page' },
  imports: [ControlNamePipe, IonButton, IonButtons, IonContent, IonHeader, IonIcon, IonToolbar],
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-buttons slot="start">
          <ion-button [attr.aria-label]="'close' | controlName" (click)="dismiss()">
            <ion-icon slot="icon-only" name="general-close" aria-hidden="true" />
          </ion-button>
        </ion-buttons>
      </ion-toolbar>
    </ion-header>
    <ion-content>
      <figure>
        @if (qr(); as picture) {
          <img [src]="picture" [alt]="link" />
        }
        <figcaption>{{ link }}</figcaption>
      </figure>
    </ion-content>
  `,
  styles: `
    /* Cameras want black on white, whatever the reading style. */
    ion-content {
      --background: #fff;
      --color: #23282c;
    }
    figure {
      display: flex;
      flex-direction: column;
      justify-content: center;
      box-sizing: border-box;
      max-width: 400px;
      min-height: 100%;
      margin: 0 auto;
      padding: 0 16px 24px;
      text-align: center;
      overflow-wrap: anywhere;
    }
    img {
      width: 100%;
      image-rendering: pixelated;
    }
  `,
})
export class PresenterQRPage {
  private readonly dialog = inject(Dialog);
  protected readonly link: string = this.dialog.params['link'];
  protected readonly qr = signal('');

  constructor() {
    toDataURL(this.link, { errorCorrectionLevel: 'H', scale: 10 }).then(
      (picture) => this.qr.set(picture),
      // The link can still be read.
      (e: unknown) => console.error(e),
    );
  }

  protected dismiss(): void {
    void this.dialog.close();
  }
}
