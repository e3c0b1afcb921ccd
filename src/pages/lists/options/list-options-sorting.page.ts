import { Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { BackButton } from '../../../components/back-button';
import { Screen } from '../../../components/navigation/screen';
import { TextPipe } from '../../../components/text.pipe';
import type { SortingMode } from '../../../usercontent/stored-choice';
import { type ListKind, listService } from '../list-kinds';

/** Chooses the direction of the list behind the dialog, which follows at once. */
@Component({
  selector: 'page-list-options-sorting',
  host: { class: 'ion-page' },
  imports: [BackButton, IonContent, IonHeader, IonIcon, IonTitle, IonToolbar, TextPipe],
  template: `
    <ion-header>
      <ion-toolbar>
        <back-button />
        <ion-title>{{ 'SORTING' | text }}</ion-title>
      </ion-toolbar>
    </ion-header>
    <ion-content class="paper">
      <ul class="entries column" role="radiogroup">
        @for (choice of choices; track choice.mode) {
          <li>
            <button
              type="button"
              class="entry"
              role="radio"
              [attr.aria-checked]="choice.mode === chosen()"
              (click)="onSortingModeChanged(choice.mode)"
            >
              <em>{{ choice.digits }}</em>
              <span class="title">{{ 'SORTING_' + choice.digits | text }}</span>
              @if (choice.mode === chosen()) {
                <ion-icon name="header-tick" color="primary" aria-hidden="true" />
              }
            </button>
          </li>
        }
      </ul>
    </ion-content>
  `,
})
export class ListOptionsSortingPage {
  private readonly screen = inject(Screen);
  private readonly service = listService(this.screen.params['kind'] as ListKind);
  protected readonly chosen = toSignal(this.service.sortingMode$);
  protected readonly choices: { mode: SortingMode; digits: string }[] = [
    { mode: 'dateAsc', digits: '123' },
    { mode: 'dateDesc', digits: '321' },
  ];

  protected onSortingModeChanged(mode: SortingMode): void {
    this.service.sortingMode = mode;
    void this.screen.close();
  }
}
