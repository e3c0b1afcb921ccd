import { Component, inject } from '@angular/core';
import { CategoryFulltextMorePopoverPage } from '../../../../components/category/results/fulltext-more';
import { HomeService } from '../../../../services/home';

@Component({
  selector: 'page-popover-more',
  imports: [CategoryFulltextMorePopoverPage],
  template: `<fulltext-more [categoryService]="service" />`,
})
export class HomeFulltextMorePopoverPage {
  protected readonly service = inject(HomeService);
}
