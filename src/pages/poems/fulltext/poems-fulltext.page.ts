import { Component, inject } from '@angular/core';
import { EntriesFulltextPage } from '../../../components/category/entries/entries-fulltext.page';
import { ResultsFrame } from '../../../components/category/results/results-frame';
import type { PoemSearchResult } from '../../../content/poems/poems-module';
import { PoemsService } from '../../../content/poems/poems-service';

@Component({
  selector: 'page-poems-fulltext',
  imports: [ResultsFrame],
  template: `<results-frame [page]="this" />`,
})
export class PoemsSearchPage extends EntriesFulltextPage<PoemSearchResult> {
  constructor() {
    super(inject(PoemsService), {
      languageOf: ({ poemLanguageCode }) => poemLanguageCode,
      writersOf: ({ poemWriter }) => [poemWriter],
    });
  }
}
