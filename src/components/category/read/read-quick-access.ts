import { Component, computed, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonIcon } from '@ionic/angular/ion-icon';
import type { QuickAccessView } from '../../../services/settings';
import { ControlNamePipe, TextPipe } from '../../text.pipe';
import { quickButtons } from './quick-buttons';

/** The buttons at the end of a read page's header: the one that the user has chosen, and more. */
@Component({
  selector: 'read-quick-access',
  imports: [ControlNamePipe, IonButton, IonButtons, IonIcon, TextPipe],
  template: `
    <ion-buttons>
      @if (button(); as button) {
        <ion-button [attr.aria-label]="button.label | text" (click)="open(button.view, $event)">
          <ion-icon slot="icon-only" [name]="button.icon" aria-hidden="true" />
        </ion-button>
      }
      <ion-button [attr.aria-label]="'more' | controlName" (click)="toggleMorePopover.emit($event)">
        <ion-icon slot="icon-only" name="header-more" aria-hidden="true" />
      </ion-button>
    </ion-buttons>
  `,
})
export class ReadQuickAccessComponent {
  readonly quickAccess = input.required<QuickAccessView>();
  readonly toggleHistoryPopover = output<Event>();
  readonly toggleSearch = output();
  readonly toggleTextSettings = output<Event>();
  readonly toggleAnnotations = output();
  readonly toggleBookmarks = output();
  readonly toggleHighlights = output();
  readonly toggleMorePopover = output<Event>();

  protected readonly button = computed(() => quickButtons.find(({ view }) => view === this.quickAccess()));

  protected open(view: QuickAccessView, event: Event): void {
    if (view === 'history') this.toggleHistoryPopover.emit(event);
    if (view === 'search') this.toggleSearch.emit();
    if (view === 'textsettings') this.toggleTextSettings.emit(event);
    if (view === 'annotations') this.toggleAnnotations.emit();
    if (view === 'bookmarks') this.toggleBookmarks.emit();
    if (view === 'highlights') this.toggleHighlights.emit();
  }
}
