/*
 * Takes its behaviour from OptionsSorting and its markup from the template in the shared options
 * folder.
 */
import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { BackButton } from '../../../../../components/back-button';
import { TextPipe } from '../../../../../components/text.pipe';
import { OptionsSorting } from '../../../options/options-sorting';

/**
 * Angular resolves the shared template against this list of imports, so a component or pipe newly
 * used there has to be added here too.
 */
@Component({
  selector: 'page-notes-category-options-sorting',
  host: { class: 'ion-page' },
  imports: [BackButton, IonContent, IonHeader, IonIcon, IonTitle, IonToolbar, TextPipe],
  templateUrl: '../../../options/options-sorting.html',
})
export class NotesCategoryOptionsSortingPage extends OptionsSorting {}
