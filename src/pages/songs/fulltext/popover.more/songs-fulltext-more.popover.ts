import { Component, inject } from '@angular/core';
import { CategoryFulltextMorePopoverPage } from '../../../../components/category/results/fulltext-more';
import { SongsService } from '../../../../content/songs/songs-service';

@Component({
  selector: 'page-popover-more',
  imports: [CategoryFulltextMorePopoverPage],
  template: `<fulltext-more [categoryService]="service" />`,
})
export class SongsFulltextMorePopoverPage {
  protected readonly service = inject(SongsService);
}
