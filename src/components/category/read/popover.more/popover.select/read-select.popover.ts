import { Component, inject } from '@angular/core';
import { ChoiceList } from '../../../../choice-list';
import { Dialog } from '../../../../navigation/dialogs';

/** Which verses to select. */
@Component({
  selector: 'page-popover-select',
  imports: [ChoiceList],
  template: `<choice-list [choices]="choices" />`,
})
export class ReadSelectPopoverPage {
  /** More than one verse is selected. */
  private readonly selected = Boolean(inject(Dialog).params['selected']);
  protected readonly choices = [
    { value: 'all', label: 'READ_MORE_SELECT_ALL' },
    { value: 'user-content', label: 'READ_MORE_SELECT_ALL_USER_CONTENT' },
    { value: 'between-selected', label: 'READ_MORE_SELECT_ALL_BETWEEN_SELECTED', disabled: !this.selected },
  ];
}
