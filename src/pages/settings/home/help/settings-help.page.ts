import { Component, effect, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { BackButton } from '../../../../components/back-button';
import { TextPipe } from '../../../../components/text.pipe';
import { buildSettings } from '../../../../services/build-settings';
import { MakerForm } from './maker-form';

/** A message to the maker. */
@Component({
  selector: 'page-settings-help',
  imports: [BackButton, IonContent, IonHeader, IonTitle, IonToolbar, TextPipe],
  host: { class: 'ion-page' },
  template: `
    <ion-header>
      <ion-toolbar>
        <back-button />
        <ion-title>{{ 'SETTINGS_HELP' | text }}</ion-title>
      </ion-toolbar>
    </ion-header>
    <ion-content class="ground">
      <div class="column">
        <form class="card" (submit)="sendMessage(); $event.preventDefault()">
          <div class="body first">
            <p>
              @if (supportEmail) {
                {{ 'SETTINGS_HELP_TEXT' | text }}
                <a [href]="'mailto:' + supportEmail">{{ supportEmail }}</a>
              } @else {
                {{ 'SETTINGS_HELP_TEXT_FORM' | text }}
              }
            </p>
            <fieldset [disabled]="sending()">
              <input
                class="field"
                autocomplete="name"
                [placeholder]="'SETTINGS_HELP_NAME' | text"
                [attr.aria-label]="'SETTINGS_HELP_NAME' | text"
                [value]="name()"
                (input)="name.set($any($event.target).value)"
              />
              <input
                class="field"
                inputmode="email"
                autocomplete="email"
                autocapitalize="off"
                [placeholder]="'SETTINGS_HELP_EMAIL' | text"
                [attr.aria-label]="'SETTINGS_HELP_EMAIL' | text"
                [value]="email()"
                (input)="email.set($any($event.target).value)"
              />
              <textarea
                class="field"
                rows="7"
                [placeholder]="'SETTINGS_HELP_MESSAGE' | text"
                [attr.aria-label]="'SETTINGS_HELP_MESSAGE' | text"
                [value]="message()"
                (input)="message.set($any($event.target).value)"
              ></textarea>
              <button class="command main">{{ 'SETTINGS_HELP_SEND' | text }}</button>
            </fieldset>
          </div>
        </form>
      </div>
    </ion-content>
  `,
  styles: `
    fieldset {
      display: flex;
      flex-direction: column;
      gap: 10px;
      margin: 0;
      padding: 0;
      border: 0;
    }
    textarea {
      height: auto;
      padding-block: 10px;
      line-height: 1.5;
      resize: vertical;
    }
    a {
      color: var(--accent);
    }
  `,
})
export class SettingsHelpPage extends MakerForm {
  protected readonly supportEmail = buildSettings.supportEmail;
  protected readonly name = signal(this.makerForms.draft.name);
  protected readonly message = signal(this.makerForms.draft.message);

  constructor() {
    super();
    this.email.set(this.makerForms.draft.email);
    effect(() => (this.makerForms.draft = this.fields()));
  }

  private fields() {
    return { name: this.name(), email: this.email(), message: this.message() };
  }

  protected async sendMessage(): Promise<void> {
    if (!(await this.send('help', 'SETTINGS_HELP', this.fields()))) return;
    for (const field of [this.name, this.email, this.message]) field.set('');
  }
}
