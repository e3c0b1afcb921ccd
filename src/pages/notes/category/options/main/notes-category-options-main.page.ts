import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { DialogHeader } from '../../../../../components/dialog-header';
import { TextPipe } from '../../../../../components/text.pipe';
import { OptionsMain } from '../../../options/options-main';

@Component({
  selector: 'page-notes-category-options-main',
  host: { class: 'ion-page' },
  imports: [DialogHeader, IonContent, IonIcon, TextPipe],
  templateUrl: '../../../options/options-main.html',
  styleUrl: '../../../options/options-main.css',
})
export class NotesCategoryOptionsMainPage extends OptionsMain {
  constructor() {
    super({
      title: 'NOTES_CATEGORY_OPTIONS',
      deleteAll: 'NOTES_CATEGORY_DELETE_ALL',
      confirmDeleteAll: 'NOTES_CATEGORY_CONFIRM_DELETE_ALL',
      sortingPage: 'notes-category-options-sorting',
    });
  }
}
