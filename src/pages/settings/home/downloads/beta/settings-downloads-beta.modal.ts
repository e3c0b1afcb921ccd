/*
 * Sends an email address to the maker as a request to join the beta. The address, the sending
 * state and the sending itself come from the base class `MakerForm`; this dialog adds the form and
 * the kind of message. Field and button are disabled while a request is under way.
 */
import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { DialogHeader } from '../../../../../components/dialog-header';
import { TextPipe } from '../../../../../components/text.pipe';
import { MakerForm } from '../../help/maker-form';

/** Asks the maker for a place in the closed beta of the phone app. */
@Component({
  selector: 'page-settings-downloads-beta',
  imports: [DialogHeader, IonContent, TextPipe],
  host: { class: 'ion-page' },
  template: `
    <dialog-header titleKey="SETTINGS_DOWNLOADS_BETA_TITLE" />
    <ion-content class="paper">
      <form class="column" (submit)="requestBeta(); $event.preventDefault()">
        <input
          class="field"
          inputmode="email"
          autocomplete="email"
          autocapitalize="off"
          [disabled]="sending()"
          [placeholder]="'SETTINGS_DOWNLOADS_BETA_EMAIL_PLACEHOLDER' | text"
          [attr.aria-label]="'SETTINGS_DOWNLOADS_BETA_EMAIL_PLACEHOLDER' | text"
          [value]="email()"
          (input)="email.set($any($event.target).value)"
        />
        <button class="command main" [disabled]="sending()">{{ 'SETTINGS_DOWNLOADS_BETA_REQUEST' | text }}</button>
      </form>
    </ion-content>
  `,
  styles: `
    form {
      display: flex;
      flex-direction: column;
      gap: 12px;
      padding-top: 16px;
    }
  `,
})
export class SettingsDownloadsBetaModal extends MakerForm {
  /**
   * Runs up to its first await before the template's handler prevents the default submit, which is
   * still in time to keep the browser from loading the page anew.
   */
  protected async requestBeta(): Promise<void> {
    // The field is emptied only after success, so a failed request leaves the address there for
    // another try.
    if (await this.send('beta', 'SETTINGS_DOWNLOADS_BETA', { email: this.email() })) this.email.set('');
  }
}
