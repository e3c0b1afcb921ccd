import { Component, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TextPipe } from '../../../components/text.pipe';
import { HomeService, type HomeWidgetsVisibility } from '../../../services/home';

/** Says which of the latest things stand on the home page, which follows at once. */
@Component({
  selector: 'page-popover-settings',
  imports: [IonContent, IonItem, IonList, IonToggle, TextPipe],
  template: `
    <ion-content>
      <ion-list class="entry-popover">
        @for (widget of widgets; track widget.name) {
          <ion-item>
            <ion-toggle
              [checked]="widgetsVisibility()[widget.name]"
              (ionChange)="toggleWidgetsVisibility(widget.name, $event.detail.checked)"
            >
              {{ widget.title | text }}
            </ion-toggle>
          </ion-item>
        }
      </ion-list>
    </ion-content>
  `,
  styles: `
    ion-toggle::part(label) {
      white-space: normal;
    }
  `,
})
export class HomeSettingsPopoverPage {
  private readonly homeService = inject(HomeService);
  protected readonly widgetsVisibility = signal(this.homeService.getWidgetsVisibility());
  protected readonly widgets: { name: keyof HomeWidgetsVisibility; title: string }[] = [
    { name: 'read', title: 'SECTION_READ' },
    { name: 'history', title: 'HOME_LAST_READ' },
    { name: 'notes', title: 'SECTION_NOTES' },
    { name: 'highlights', title: 'SECTION_HIGHLIGHTS' },
    { name: 'bookmarks', title: 'SECTION_BOOKMARKS' },
    { name: 'annotations', title: 'SECTION_ANNOTATIONS' },
  ];

  protected toggleWidgetsVisibility(name: keyof HomeWidgetsVisibility, shown: boolean): void {
    this.widgetsVisibility.update((visibility) => ({ ...visibility, [name]: shown }));
    this.homeService.setWidgetsVisibility(this.widgetsVisibility());
  }
}
