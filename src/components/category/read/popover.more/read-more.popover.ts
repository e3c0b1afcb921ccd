import { Component, inject } from '@angular/core';
import { Dialog } from '../../../navigation/dialogs';
import { MoreItems, moreItems, type ReadMoreParams } from './more-items';

@Component({
  selector: 'page-popover-more',
  imports: [MoreItems],
  template: `<more-items [items]="items" />`,
})
export class ReadMorePopoverPage {
  protected readonly items = moreItems(inject(Dialog).params as ReadMoreParams);
}
