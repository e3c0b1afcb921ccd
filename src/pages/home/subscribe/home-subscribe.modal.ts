/*
 * Shows a short text and below it an iframe with the page whose address BackendService gives. The
 * iframe's sandbox allows forms and scripts but not the app's origin, so the page can be filled in
 * and sent while the app's storage and document stay out of its reach.
 */
import { Component, inject } from '@angular/core';
import { DomSanitizer } from '@angular/platform-browser';
import { IonContent } from '@ionic/angular/ion-content';
import { DialogHeader } from '../../../components/dialog-header';
import { TextPipe } from '../../../components/text.pipe';
import { BackendService } from '../../../services/backend';

/** The form of the maker's mailing list, which is a page of its own and can't reach into the app. */
@Component({
  selector: 'page-home-subscribe',
  host: { class: 'ion-page' },
  imports: [DialogHeader, IonContent, TextPipe],
  template: `
    <dialog-header titleKey="HOME_SUBSCRIBE_TITLE" />
    <ion-content class="paper">
      <p>{{ 'HOME_SUBSCRIBE_TEXT' | text }}</p>
      <iframe
        [src]="form"
        sandbox="allow-forms allow-scripts"
        referrerpolicy="no-referrer"
        [title]="'HOME_SUBSCRIBE_TITLE' | text"
      ></iframe>
    </ion-content>
  `,
  styles: `
    p {
      max-width: 480px;
      margin: 0 auto;
      padding: 24px 24px 8px;
      line-height: 1.5;
      text-align: center;
    }
    iframe {
      display: block;
      width: 100%;
      max-width: 400px;
      height: 420px;
      margin: 0 auto;
      border: 0;
    }
  `,
})
export class HomeSubscribeModal {
  /**
   * Angular refuses a plain string as the src of an iframe, so it is wrapped in the value that the
   * binding accepts. Angular then no longer checks the address.
   */
  protected readonly form = inject(DomSanitizer).bypassSecurityTrustResourceUrl(inject(BackendService).subscribeURL());
}
