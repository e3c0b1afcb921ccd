import { Directive, inject } from '@angular/core';
import { CategoryFulltextPage } from '../../../components/category/results/category-fulltext-page';
import { chipsOf } from '../../../components/category/results/hit-filters';
import type { SermonSearchResult } from '../../../content/sermons/sermon-module';
import { sermonYear } from '../../../content/sermons/sermon-order';
import { SermonService } from '../../../content/sermons/sermon-service';

/** The paragraphs of a collection that a search has found, to be narrowed by the years of their sermons. */
@Directive()
export abstract class SermonFulltextPage extends CategoryFulltextPage<SermonSearchResult> {
  constructor() {
    const sermons = inject(SermonService);
    super(sermons, {
      filters: [
        { name: 'years', allKey: 'FULLTEXT_YEARS_ALL', chips: (hits) => chipsOf(hits, yearOf), valuesOf: yearOf },
      ],
      togglePreviewMode: sermons.togglePreviewMode,
    });
  }
}

/** By date code: there are many more hits than sermons. */
const years = new Map<string, string[]>();

function yearOf({ sermonDatetime }: SermonSearchResult): string[] {
  let year = years.get(sermonDatetime);
  if (!year) years.set(sermonDatetime, (year = [sermonYear(sermonDatetime) ?? []].flat().map(String)));
  return year;
}
