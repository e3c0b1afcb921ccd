import { Component, inject } from '@angular/core';
import { CategoryFulltextMorePopoverPage } from '../../../../components/category/results/fulltext-more';
import { PoemsService } from '../../../../content/poems/poems-service';

@Component({
  selector: 'page-popover-more',
  imports: [CategoryFulltextMorePopoverPage],
  template: `<fulltext-more [categoryService]="service" />`,
})
export class PoemsFulltextMorePopoverPage {
  protected readonly service = inject(PoemsService);
}
