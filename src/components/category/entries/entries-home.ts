import { Component, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TextPipe } from '../../text.pipe';
import { ChoiceSelect } from '../home/choice-select';
import { EntryHome } from '../home/entry-home';
import type { EntriesHomePage } from './entries-home.page';

/** The screen of the songs' and the poems' home pages. */
@Component({
  selector: 'entries-home',
  imports: [ChoiceSelect, EntryHome, IonButton, IonIcon, TextPipe],
  templateUrl: './entries-home.html',
})
export class EntriesHome {
  readonly page = input.required<EntriesHomePage>();
}
