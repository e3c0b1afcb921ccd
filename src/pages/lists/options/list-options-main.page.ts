import { Component, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { DialogHeader } from '../../../components/dialog-header';
import { Dialog, Dialogs } from '../../../components/navigation/dialogs';
import { Screen } from '../../../components/navigation/screen';
import { TextPipe, Texts } from '../../../components/text.pipe';
import { listFacts, type ListKind, listService } from '../list-kinds';

/** What can be done with a whole list. The dialog gives the choice; the list acts. */
@Component({
  selector: 'page-list-options-main',
  host: { class: 'ion-page' },
  imports: [DialogHeader, IonContent, IonIcon, TextPipe],
  template: `
    <dialog-header [titleKey]="facts.optionsTitle" />
    <ion-content class="paper">
      <ul class="entries column">
        <li>
          <button type="button" class="entry" (click)="toggleSorting()">
            <ion-icon name="general-sort" aria-hidden="true" />
            <span class="title">{{ 'SORTING' | text }}</span>
            <em>{{ digits() }}</em>
            <ion-icon class="onward" name="general-arrow-right" aria-hidden="true" />
          </button>
        </li>
        <li>
          <button type="button" class="entry" [disabled]="noEntries" (click)="toggleFilters()">
            <ion-icon name="funnel" aria-hidden="true" />
            <span class="title">{{ 'GENERAL_FILTER' | text }}</span>
          </button>
        </li>
        <li>
          <button type="button" class="entry danger" [disabled]="noEntries" (click)="deleteAll()">
            <ion-icon name="general-trashbin" aria-hidden="true" />
            <span class="title">{{ facts.deleteAll | text }}</span>
          </button>
        </li>
      </ul>
    </ion-content>
  `,
  styles: `
    .entry:disabled {
      opacity: 0.45;
      cursor: default;
    }
    .danger > ion-icon {
      color: var(--danger);
    }
  `,
})
export class ListOptionsMainPage {
  private readonly screen = inject(Screen);
  private readonly dialog = inject(Dialog);
  private readonly dialogs = inject(Dialogs);
  private readonly texts = inject(Texts);
  private readonly kind: ListKind = this.screen.params['kind'];
  protected readonly facts = listFacts[this.kind];
  protected readonly noEntries: boolean = this.screen.params['noEntries'] ?? false;
  private readonly sortingMode = toSignal(listService(this.kind).sortingMode$);
  protected readonly digits = computed(() => ({ dateAsc: '123', dateDesc: '321' })[this.sortingMode() ?? 'dateDesc']);

  protected toggleSorting(): void {
    void this.screen.push(`${this.kind}-home-options-sorting`, { kind: this.kind });
  }

  protected toggleFilters(): void {
    void this.dialog.close('filters');
  }

  protected async deleteAll(): Promise<void> {
    if (await this.dialogs.confirmDelete(this.texts.get(this.facts.confirmDeleteAll))) void this.dialog.close('delete');
  }
}
