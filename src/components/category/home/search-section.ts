import { Component, computed, input } from '@angular/core';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonIcon } from '@ionic/angular/ion-icon';
import { DeletableRow } from '../../deletable-row';
import { plainText } from '../../inner-text';
import { SafeHtmlPipe } from '../../safe-html.pipe';
import { TextPipe } from '../../text.pipe';
import { ChoiceSelect } from './choice-select';
import type { FulltextSearch } from './fulltext-search';

/** The options of a full-text search, and the searches made before. Its text is typed in the header. */
@Component({
  selector: 'search-section',
  imports: [ChoiceSelect, DeletableRow, IonCheckbox, IonIcon, SafeHtmlPipe, TextPipe],
  templateUrl: './search-section.html',
  styleUrl: './search-section.css',
})
export class SearchSection {
  readonly search = input.required<FulltextSearch>();
  /** Key of what the ranges are called. */
  readonly rangeLabel = input('ADVANCED_BOOK_RANGE');
  /** Only one of its two halves: the options, or the searches made before. */
  readonly section = input<'filters' | 'recent'>();
  protected readonly choices = computed(() =>
    this.search()
      .bookFilters()
      .map(({ title }, value) => ({ value: `${value}`, label: plainText(title) })),
  );
}
