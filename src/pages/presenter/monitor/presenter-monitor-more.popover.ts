import { Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { Dialog } from '../../../components/navigation/dialogs';
import { TextPipe } from '../../../components/text.pipe';

/** It gives the chosen action; the monitor acts. */
@Component({
  selector: 'page-popover-more',
  imports: [IonContent, IonIcon, IonItem, IonLabel, IonList, TextPipe],
  template: `
    <ion-content>
      <ion-list lines="full">
        @if (musicsheetsAvailable) {
          <ion-item button [detail]="false" (click)="toggleContent()">
            <ion-icon slot="start" [name]="showMusicsheet ? 'txt-fontsize' : 'nav-songs'" aria-hidden="true" />
            <ion-label>
              {{ (showMusicsheet ? 'SONGS_READ_MORE_LYRICS' : 'SONGS_READ_MORE_MUSICSHEET') | text }}
            </ion-label>
          </ion-item>
        }
        @if (!showMusicsheet) {
          <ion-item button [detail]="false" (click)="close('settings')">
            <ion-icon slot="start" name="txt-fontsize" aria-hidden="true" />
            <ion-label>{{ 'READ_MORE_TEXT_SETTINGS' | text }}</ion-label>
          </ion-item>
        }
        <ion-item button [detail]="false" (click)="close('fullscreen')">
          <ion-icon slot="start" name="header-fullscreen" aria-hidden="true" />
          <ion-label>{{ 'PRESENTER_MONITOR_MORE_FULLSCREEN' | text }}</ion-label>
        </ion-item>
      </ion-list>
    </ion-content>
  `,
})
export class PresenterMonitorMorePopoverPage {
  private readonly dialog = inject(Dialog);
  protected readonly musicsheetsAvailable: boolean = this.dialog.params['musicsheetsAvailable'];
  protected readonly showMusicsheet: boolean = this.dialog.params['showMusicsheet'];

  protected toggleContent(): void {
    this.close(this.showMusicsheet ? 'lyrics' : 'musicsheet');
  }

  protected close(choice: string): void {
    void this.dialog.close(choice);
  }
}
