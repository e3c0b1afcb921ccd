import { Component } from '@angular/core';
import { ActionList } from '../../../../../components/action-list';

/** It gives the chosen action; the page acts. */
@Component({
  selector: 'page-popover-more',
  imports: [ActionList],
  template: `<action-list [actions]="actions" />`,
})
export class BibleReadParallelsMorePopoverPage {
  protected readonly actions = [
    { value: 'filters', icon: 'funnel', label: 'GENERAL_FILTER' },
    { value: 'settings-textsettings', icon: 'txt-fontsize', label: 'READ_MORE_TEXT_SETTINGS' },
  ];
}
