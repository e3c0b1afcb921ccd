/*
 * Offers a button that leads to the tab HomeService has saved, drawn with that tab's icon and
 * title. The component doesn't look up the tab by itself: its owner has to call getSavedTab, and
 * until then no button appears.
 */
import { Component, inject, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TabSet } from '../../../components/navigation/tab-set';
import { TextPipe } from '../../../components/text.pipe';
import { HomeService } from '../../../services/home';
import { tabs } from '../../../services/tabs';

/** Leads back to the tab that was open when the app was last closed. */
@Component({
  selector: 'home-saved-tab',
  imports: [IonIcon, TextPipe],
  template: `
    @if (savedTab(); as index) {
      <button type="button" class="entry" (click)="goToSavedTab(index)">
        <ion-icon [name]="tabs[index].icon" aria-hidden="true" />
        <span class="title">
          <small>{{ 'HOME_PICKUP_WHERE_LEFT_OFF' | text }}</small>
          {{ 'SECTION_' + tabs[index].key.toUpperCase() | text }}
        </span>
        <ion-icon class="onward" name="general-arrow-right" aria-hidden="true" />
      </button>
    }
  `,
  styles: `
    .entry {
      min-height: 64px;
      padding-inline: 16px;
      border: 0;
      border-radius: 12px;
      background: var(--chosen);
      font-weight: 600;
    }
    small {
      margin: 0 0 2px;
      font-weight: 400;
    }
    .entry > ion-icon:first-child {
      color: var(--accent);
    }
  `,
})
export class HomeSavedTabComponent {
  private readonly homeService = inject(HomeService);
  private readonly tabSet = inject(TabSet);
  protected readonly tabs = tabs;
  /** 0, the home tab, stands for none. */
  protected readonly savedTab = signal(0);

  getSavedTab(): void {
    // Without a saved tab this gives 0, which the template's condition takes as false, so neither
    // case draws a button. With 2 the button shows tabs[2] and a tap selects index 2.
    this.savedTab.set(this.homeService.getSavedTab() ?? 0);
  }

  protected goToSavedTab(index: number): void {
    // The signal isn't reset, so the button remains until getSavedTab is called again.
    void this.tabSet.select(index);
  }
}
