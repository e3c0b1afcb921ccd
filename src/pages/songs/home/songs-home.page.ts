import { Component, inject } from '@angular/core';
import { EntriesHome } from '../../../components/category/entries/entries-home';
import { EntriesHomePage } from '../../../components/category/entries/entries-home.page';
import { SongsService } from '../../../content/songs/songs-service';

/** The songs of a songbook. */
@Component({
  selector: 'page-songs',
  imports: [EntriesHome],
  template: `<entries-home [page]="this" />`,
})
export class SongsPage extends EntriesHomePage {
  constructor() {
    super(inject(SongsService), 'SONGS_HOME_SONGBOOK');
  }
}
