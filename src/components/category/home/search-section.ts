import { Component, computed, input } from '@angular/core';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonItemOption } from '@ionic/angular/ion-item-option';
import { IonItemOptions } from '@ionic/angular/ion-item-options';
import { IonItemSliding } from '@ionic/angular/ion-item-sliding';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { plainText } from '../../inner-text';
import { SafeHtmlPipe } from '../../safe-html.pipe';
import { TextPipe } from '../../text.pipe';
import { ChoiceSelect } from './choice-select';
import type { FulltextSearch } from './fulltext-search';

/** The options of a full-text search, and the searches made before. Its text is typed in the header. */
@Component({
  selector: 'search-section',
  imports: [
    ChoiceSelect,
    IonCheckbox,
    IonIcon,
    IonItem,
    IonItemOption,
    IonItemOptions,
    IonItemSliding,
    IonLabel,
    IonList,
    SafeHtmlPipe,
    TextPipe,
  ],
  templateUrl: './search-section.html',
  styleUrl: './search-section.css',
})
export class SearchSection {
  readonly search = input.required<FulltextSearch>();
  /** Key of what the ranges are called. */
  readonly rangeLabel = input('ADVANCED_BOOK_RANGE');
  protected readonly choices = computed(() =>
    this.search()
      .bookFilters()
      .map(({ title }, value) => ({ value: `${value}`, label: plainText(title) })),
  );
}
