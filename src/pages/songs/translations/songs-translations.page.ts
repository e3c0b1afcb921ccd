/*
 * Lists the languages of songs. The base class works with the songs service it is given, and the
 * template passes the page on with `all` switched on.
 */
import { Component, inject } from '@angular/core';
import { EntryLanguages } from '../../../components/category/entries/entry-languages';
import { EntryLanguagesPage } from '../../../components/category/entries/entry-languages.page';
import { SongsService } from '../../../content/songs/songs-service';

@Component({
  selector: 'page-songs-translations',
  imports: [EntryLanguages],
  template: `<entry-languages [page]="this" [all]="true" />`,
})
export class SongsTranslationsPage extends EntryLanguagesPage {
  constructor() {
    super(inject(SongsService));
  }
}
