/*
 * Hands `KorService` to the shared popover content as its category service and has no logic of its
 * own beyond that choice.
 */
import { Component, inject } from '@angular/core';
import { CategoryFulltextMorePopoverPage } from '../../../../components/category/results/fulltext-more';
import { KorService } from '../../../../content/sermons/sermon-service';

@Component({
  selector: 'page-popover-more',
  imports: [CategoryFulltextMorePopoverPage],
  template: `<fulltext-more [categoryService]="service" />`,
})
export class KorFulltextMorePopoverPage {
  protected readonly service = inject(KorService);
}
