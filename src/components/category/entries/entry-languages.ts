import { Component, input } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { BackButton } from '../../back-button';
import { LoadingState } from '../../loading-state';
import { SafeHtmlPipe } from '../../safe-html.pipe';
import { LanguageList } from '../language-list';
import type { EntryLanguagesPage } from './entry-languages.page';

@Component({
  selector: 'entry-languages',
  host: { class: 'ion-page' },
  imports: [BackButton, IonContent, IonHeader, IonTitle, IonToolbar, LanguageList, LoadingState, SafeHtmlPipe],
  template: `
    @let p = page();
    <ion-header>
      <ion-toolbar>
        <back-button />
        <ion-title><span [innerHTML]="p.title() | safeHtml"></span></ion-title>
      </ion-toolbar>
    </ion-header>
    <ion-content class="paper">
      @if (p.rows(); as languages) {
        <language-list [languages]="languages" [all]="all()" (picked)="p.goToEntry($event)" />
      } @else {
        <loading-state [failed]="p.failed()" (retry)="p.load()" />
      }
    </ion-content>
  `,
})
export class EntryLanguages {
  readonly page = input.required<EntryLanguagesPage>();
  /** Whether all languages can be shown together. */
  readonly all = input(false);
}
