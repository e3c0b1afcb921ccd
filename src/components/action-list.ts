import { Component, inject, input } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { Dialog } from './navigation/dialogs';
import { TextPipe } from './text.pipe';

export interface ListedAction {
  /** What the popover gives when this is tapped. */
  value: string;
  icon: string;
  /** Key of its name. */
  label: string;
  /** Whether another screen or popover follows. */
  leadsOn?: boolean;
}

/** Fills a popover with actions. It closes with the chosen one, and its opener acts. */
@Component({
  selector: 'action-list',
  imports: [IonContent, IonIcon, IonItem, IonLabel, IonList, TextPipe],
  template: `
    <ion-content>
      <ion-list lines="full">
        @for (action of actions(); track action.value) {
          <ion-item button [detail]="action.leadsOn ?? false" (click)="dialog.close(action.value)">
            <ion-icon slot="start" [name]="action.icon" aria-hidden="true" />
            <ion-label>{{ action.label | text }}</ion-label>
          </ion-item>
        }
      </ion-list>
    </ion-content>
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class ActionList {
  protected readonly dialog = inject(Dialog);
  readonly actions = input.required<readonly ListedAction[]>();
}
