import { Component, inject } from '@angular/core';
import { VerseTranslationsFrame } from '../../../../components/category/beside/verse-translations-frame';
import { EntryVersePage } from '../../../../components/category/entries/entry-verse.page';
import { PoemsService } from '../../../../content/poems/poems-service';

@Component({
  selector: 'page-poems-read-translations',
  imports: [VerseTranslationsFrame],
  template: `<verse-translations-frame [page]="this" />`,
})
export class PoemsReadTranslationsPage extends EntryVersePage {
  constructor() {
    super(inject(PoemsService));
  }
}
