import { Component, inject } from '@angular/core';
import { EntriesFulltextPage } from '../../../components/category/entries/entries-fulltext.page';
import { chipsOf, type HitFilter } from '../../../components/category/results/hit-filters';
import { ResultsFrame } from '../../../components/category/results/results-frame';
import { compareKeys } from '../../../content/songs/song-keys';
import type { SongSearchResult } from '../../../content/songs/songs-module';
import { SongsService } from '../../../content/songs/songs-service';

const keysOf = ({ songKeys = [] }: SongSearchResult) => songKeys;
const keys: HitFilter<SongSearchResult> = {
  name: 'keys',
  allKey: 'SONGS_FULLTEXT_KEYS_ALL',
  valuesOf: keysOf,
  chips: (hits) => chipsOf(hits, keysOf).sort((a, b) => compareKeys(a.value, b.value)),
};

@Component({
  selector: 'page-songs-fulltext',
  imports: [ResultsFrame],
  template: `<results-frame [page]="this" />`,
})
export class SongsSearchPage extends EntriesFulltextPage<SongSearchResult> {
  constructor() {
    super(inject(SongsService), {
      languageOf: ({ songLanguageCode }) => songLanguageCode,
      writersOf: ({ songWriterText, songWriterMusic }) => [songWriterText, songWriterMusic],
      more: [keys],
    });
  }

  protected override contentParams(hit: SongSearchResult): object {
    return { ...super.contentParams(hit), songKey: keysOf(hit)[0] ?? '' };
  }
}
