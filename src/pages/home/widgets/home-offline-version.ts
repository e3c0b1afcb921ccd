/*
 * Shows a card whose sentence is put together from translated pieces, with two buttons standing
 * inside it as links. One leads to the downloads in the settings, the other opens the dialog with
 * the mailing list. The picture below loads lazily, and its stated width and height let the
 * browser keep room for it, so the card doesn't jump when it arrives.
 */
import { Component, inject } from '@angular/core';
import { Dialogs } from '../../../components/navigation/dialogs';
import { TextPipe } from '../../../components/text.pipe';
import { SettingsOpening } from '../open-settings';

/** Points readers of the web edition to the apps and to the news of them. */
@Component({
  selector: 'home-offline-version',
  host: { class: 'card' },
  imports: [TextPipe],
  template: `
    <header>
      <h2>{{ 'HOME_OFFLINE_VERSION' | text }}</h2>
    </header>
    <div class="body">
      <p>
        {{ 'HOME_OFFLINE_VERSION_TEXT_1' | text }}
        <button type="button" class="link" (click)="goToDownloads()">
          {{ 'HOME_OFFLINE_VERSION_TEXT_DOWNLOAD' | text }}
        </button>
        {{ 'HOME_OFFLINE_VERSION_TEXT_2' | text }}
        <button type="button" class="link" (click)="subscribe()">
          {{ 'HOME_OFFLINE_VERSION_TEXT_SUBSCRIBE' | text }}
        </button>
        {{ 'HOME_OFFLINE_VERSION_TEXT_3' | text }}
      </p>
      <img src="assets/img/offline.jpg" alt="" width="800" height="340" loading="lazy" />
    </div>
  `,
  styles: `
    img {
      display: block;
      width: 100%;
      height: auto;
      margin-top: 12px;
      border-radius: 8px;
    }
  `,
})
export class HomeOfflineVersionComponent {
  private readonly dialogs = inject(Dialogs);
  private readonly opening = inject(SettingsOpening);

  protected goToDownloads(): void {
    void this.opening.open('settings-downloads');
  }

  protected subscribe(): void {
    // The dialog is asked for by name, so this widget needs no import of its class.
    void this.dialogs.open('home-subscribe');
  }
}
