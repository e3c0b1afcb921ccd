import { Component } from '@angular/core';
import { CategoryFulltextMorePopoverPage } from '../../../../components/category/results/fulltext-more';

/** Verses are short enough to be shown whole. */
@Component({
  selector: 'page-bible-fulltext-more',
  imports: [CategoryFulltextMorePopoverPage],
  template: `<fulltext-more />`,
})
export class BibleFulltextMorePopoverPage {}
