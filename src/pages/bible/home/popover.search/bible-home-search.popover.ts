import { Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { Dialog } from '../../../../components/navigation/dialogs';
import { TextPipe } from '../../../../components/text.pipe';

/** How the home page shows the books: as a grid or a list, with shaded titles, with numbers. */
export interface DisplaySwitches {
  grid: boolean;
  shading: boolean;
  numbers: boolean;
}

/** The home page's display switches; it has nothing to do with searching. It gives the one that was switched. */
@Component({
  selector: 'page-popover-search',
  imports: [IonContent, IonItem, IonLabel, IonList, TextPipe],
  template: `
    <ion-content>
      <ion-list lines="full">
        @for (item of items; track item.name) {
          <ion-item button [detail]="false" (click)="toggle(item.name)">
            <ion-label class="ion-text-wrap">{{ item.label | text }}</ion-label>
          </ion-item>
        }
      </ion-list>
    </ion-content>
  `,
})
export class BibleHomeSearchPopoverPage {
  private readonly dialog = inject(Dialog);
  private readonly switches = this.dialog.params as DisplaySwitches;
  protected readonly items = this.labels();

  protected toggle(name: keyof DisplaySwitches): void {
    void this.dialog.close({ [name]: !this.switches[name] });
  }

  private labels(): { name: keyof DisplaySwitches; label: string }[] {
    const { grid, shading, numbers } = this.switches;
    const key = (label: string) => `BIBLE_HOME_SETTINGS_${label}`;
    return [
      { name: 'grid', label: key(grid ? 'LISTING' : 'GRID') },
      { name: 'shading', label: key(shading ? 'DISABLE_SHADING' : 'ENABLE_SHADING') },
      // The grid shows no numbers.
      ...(grid ? [] : [{ name: 'numbers' as const, label: key(numbers ? 'HIDE_NUMBERS' : 'SHOW_NUMBERS') }]),
    ];
  }
}
