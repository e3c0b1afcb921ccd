import { Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { AnnotationsService } from '../../../../../usercontent/annotations';
import { HighlightsService } from '../../../../../usercontent/highlights';
import { TextPipe } from '../../../../text.pipe';

/** Which of the user's own marks the texts show. Every switch works at once, in all open texts. */
@Component({
  selector: 'page-popover-usercontent',
  imports: [IonContent, IonItem, IonList, IonToggle, TextPipe],
  template: `
    <ion-content>
      <ion-list lines="full">
        <ion-item>
          <ion-toggle [checked]="annotations.visible" (ionChange)="toggleAnnotationsVisibility($event.detail.checked)">
            {{ 'SECTION_ANNOTATIONS' | text }}
          </ion-toggle>
        </ion-item>
        <ion-item>
          <ion-toggle [checked]="highlights.visible" (ionChange)="toggleHighlightsVisibility($event.detail.checked)">
            {{ 'SECTION_HIGHLIGHTS' | text }}
          </ion-toggle>
        </ion-item>
      </ion-list>
    </ion-content>
  `,
})
export class ReadUserContentPopoverPage {
  protected readonly annotations = inject(AnnotationsService);
  protected readonly highlights = inject(HighlightsService);

  protected toggleAnnotationsVisibility(visible: boolean): void {
    this.annotations.visible = visible;
  }

  protected toggleHighlightsVisibility(visible: boolean): void {
    this.highlights.visible = visible;
  }
}
