import { Component, inject, input } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import type { QuickAccessView } from '../../../../services/settings';
import { Dialog } from '../../../navigation/dialogs';
import { TextPipe } from '../../../text.pipe';
import { quickButtons } from '../quick-buttons';

/** What the page tells of the open text. */
export interface ReadMoreParams {
  quickAccess: QuickAccessView;
  inRead: boolean;
  annotationsCount: number;
  bookmarksCount: number;
  highlightsCount: number;
  fullscreenMode: boolean;
}

export interface MoreItem {
  value: string;
  icon: string;
  label: string;
  count?: number;
  /** Whether more to choose from follows. */
  leadsOn?: boolean;
}

/** The actions of a read page that have no button of their own. The popover gives the chosen one; the page acts. */
@Component({
  selector: 'more-items',
  imports: [IonContent, IonIcon, IonItem, IonLabel, IonList, TextPipe],
  template: `
    <ion-content>
      <ion-list lines="full">
        @for (item of items(); track item.value) {
          <ion-item button [detail]="item.leadsOn ?? false" (click)="close(item.value)">
            <ion-icon slot="start" [name]="item.icon" aria-hidden="true" />
            <ion-label class="ion-text-wrap">{{ item.label | text }}</ion-label>
            @if (item.count !== undefined) {
              <span slot="end" class="count">{{ item.count }}</span>
            }
          </ion-item>
        }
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
export class MoreItems {
  private readonly dialog = inject(Dialog);
  readonly items = input.required<readonly MoreItem[]>();

  protected close(value: string): void {
    void this.dialog.close(value);
  }
}

/** Whatever is the quick button stands in the header already. */
export function moreItems(open: ReadMoreParams): MoreItem[] {
  const views = quickButtons.filter(({ view }) => view !== open.quickAccess);
  const counts: Partial<Record<QuickAccessView, number>> = {
    annotations: open.annotationsCount,
    bookmarks: open.bookmarksCount,
    highlights: open.highlightsCount,
  };
  const quick = views.map(({ view, icon, label }): MoreItem => {
    const value = view === 'textsettings' ? 'settings' : view;
    return { value, icon, label, count: counts[view], leadsOn: view !== 'search' };
  });
  const marks = quick.findIndex(({ count }) => count !== undefined);
  return [
    { value: 'read', icon: 'heart', label: open.inRead ? 'GENERAL_REMOVE_FROM_READ' : 'GENERAL_ADD_TO_READ' },
    ...quick.slice(0, marks),
    { value: 'toggle-user-content', icon: 'eye', label: 'READ_MORE_USER_CONTENT', leadsOn: true },
    ...quick.slice(marks),
    { value: 'select', icon: 'list', label: 'READ_MORE_SELECT', leadsOn: true },
    {
      value: 'fullscreen',
      icon: 'header-fullscreen',
      label: open.fullscreenMode ? 'READ_MORE_DISABLE_FULLSCREEN_MODE' : 'READ_MORE_ENABLE_FULLSCREEN_MODE',
    },
  ];
}
