import { Component, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { ControlNamePipe, CountedPipe } from '../text.pipe';
import type { Pager } from './pager';

/** Says which entries of a long list are shown, and leads to the others. */
@Component({
  selector: 'pager-bar',
  imports: [ControlNamePipe, CountedPipe, IonButton, IonButtons, IonFooter, IonIcon, IonToolbar],
  template: `
    <ion-footer>
      <ion-toolbar>
        @if (entriesKey(); as entries) {
          <div class="place">
            <b>{{ pager().entriesStart }}-{{ pager().entriesEnd }}</b>
            <span>{{ pager().entriesCount }} {{ entries | counted: pager().entriesCount }}</span>
          </div>
        }
        <ion-buttons slot="end">
          @if (pager().showPrevious) {
            <ion-button [attr.aria-label]="'previousPage' | controlName" (click)="pager().goToPreviousPage()">
              <ion-icon slot="icon-only" name="general-arrow-left" aria-hidden="true" />
            </ion-button>
          }
          @if (pager().showNext) {
            <ion-button [attr.aria-label]="'nextPage' | controlName" (click)="pager().goToNextPage()">
              <ion-icon slot="icon-only" name="general-arrow-right" aria-hidden="true" />
            </ion-button>
          }
        </ion-buttons>
      </ion-toolbar>
    </ion-footer>
  `,
})
export class PagerBar {
  readonly pager = input.required<Pager<any, any>>();
  /** Key of the screen's word for its entries; without it there are only the steps. */
  readonly entriesKey = input<string>();
}
