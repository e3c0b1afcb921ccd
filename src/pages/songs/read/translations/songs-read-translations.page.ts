/*
 * Shows a verse of a song beside its translations. The page only hands the songs service to its
 * base class and itself to the frame, which draws from it.
 */
import { Component, inject } from '@angular/core';
import { VerseTranslationsFrame } from '../../../../components/category/beside/verse-translations-frame';
import { EntryVersePage } from '../../../../components/category/entries/entry-verse.page';
import { SongsService } from '../../../../content/songs/songs-service';

@Component({
  selector: 'page-songs-read-translations',
  imports: [VerseTranslationsFrame],
  template: `<verse-translations-frame [page]="this" />`,
})
export class SongsReadTranslationsPage extends EntryVersePage {
  constructor() {
    super(inject(SongsService));
  }
}
