import { Component, inject } from '@angular/core';
import { ChoiceList } from '../../../choice-list';
import { Dialog } from '../../../navigation/dialogs';
import { moreItems, type ReadMoreParams } from './more-items';

@Component({
  selector: 'page-popover-more',
  imports: [ChoiceList],
  template: `<choice-list [choices]="items" />`,
})
export class ReadMorePopoverPage {
  protected readonly items = moreItems(inject(Dialog).params as ReadMoreParams);
}
