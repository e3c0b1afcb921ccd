import { Component, inject, input } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { Dialog } from './navigation/dialogs';
import { TextPipe } from './text.pipe';

export interface PopoverChoice {
  /** What the popover gives when it is chosen. */
  value: unknown;
  icon?: string;
  /** Key of its text. */
  label: string;
  /** Of the things that it leads to. */
  count?: number;
  /** Whether more to choose from follows. */
  leadsOn?: boolean;
  disabled?: boolean;
}

/** The whole of a popover that offers a few things to do; more items can follow inside. The opener acts. */
@Component({
  selector: 'choice-list',
  imports: [IonContent, IonIcon, IonItem, IonLabel, IonList, TextPipe],
  template: `
    <ion-content>
      <ion-list lines="full">
        @for (choice of choices(); track choice.label) {
          <ion-item
            button
            [detail]="choice.leadsOn ?? false"
            [disabled]="choice.disabled ?? false"
            (click)="dialog.close(choice.value)"
          >
            @if (choice.icon) {
              <ion-icon slot="start" [name]="choice.icon" aria-hidden="true" />
            }
            <ion-label class="ion-text-wrap">{{ choice.label | text }}</ion-label>
            @if (choice.count !== undefined) {
              <span slot="end" class="count">{{ choice.count }}</span>
            }
          </ion-item>
        }
        <ng-content />
      </ion-list>
    </ion-content>
  `,
  styles: `
    ion-icon {
      margin-inline-end: 14px;
      font-size: 22px;
    }
    .count {
      margin-inline: 8px 0;
      font-size: 14px;
      font-variant-numeric: tabular-nums;
      color: var(--ion-color-medium);
    }
  `,
})
export class ChoiceList {
  protected readonly dialog = inject(Dialog);
  readonly choices = input.required<readonly PopoverChoice[]>();
}
