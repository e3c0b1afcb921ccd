import { Directive } from '@angular/core';
import type { NumberedEntriesService } from '../../../content/entries/entry-service';
import type { AnyEntryModule } from '../../../content/entries/entry-sources';
import type { SearchResult } from '../../../content/module-database';
import type { SearchFlags } from '../../../services/search-text';
import { CategoryFulltextPage } from '../results/category-fulltext-page';
import { type Chip, chipsOf, type HitFilter } from '../results/hit-filters';
import { oneLine } from '../../../content/entries/verse-text';
import { writerNames, writerYears } from './writers';

/** What the hits of songs and of poems can be narrowed by. */
interface HitFacts<Hit> {
  languageOf(hit: Hit): string;
  /** Writer fields, as the module has them. */
  writersOf(hit: Hit): (string | undefined)[];
  /** Behind the languages. */
  more?: readonly HitFilter<Hit>[];
}

/** The verses of a songbook or poem book that a search has found. */
@Directive()
export abstract class EntriesFulltextPage<Hit extends SearchResult> extends CategoryFulltextPage<Hit> {
  constructor(service: NumberedEntriesService<AnyEntryModule>, { languageOf, writersOf, more = [] }: HitFacts<Hit>) {
    const filter = (name: string, allKey: string, valuesOf: (hit: Hit) => string[]): HitFilter<Hit> => ({
      name,
      allKey,
      valuesOf,
      chips: (hits) => chipsOf(hits, valuesOf),
    });
    super(service, {
      filters: [
        {
          name: 'languages',
          allKey: 'FULLTEXT_LANGUAGES_ALL',
          valuesOf: (hit) => [languageOf(hit)],
          chips: (hits): Chip[] =>
            chipsOf(hits, (hit) => [languageOf(hit)]).map((chip) => ({ ...chip, label: chip.value.toUpperCase() })),
        },
        ...more,
        filter('writers', 'FULLTEXT_WRITERS_ALL', (hit) => writersOf(hit).flatMap(writerNames)),
        filter('years', 'FULLTEXT_YEARS_ALL', (hit) => writersOf(hit).flatMap(writerYears)),
      ],
      togglePreviewMode: service.togglePreviewMode,
    });
  }

  protected override async readHits(hits: Hit[], flags: SearchFlags, text: string): Promise<void> {
    await super.readHits(hits, flags, text);
    for (const hit of hits) hit.verseText = oneLine(hit.verseText!);
  }
}
