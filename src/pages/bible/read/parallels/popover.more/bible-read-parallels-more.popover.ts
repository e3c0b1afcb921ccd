import { Component } from '@angular/core';
import { ChoiceList } from '../../../../../components/choice-list';

/** It gives the chosen action; the page acts. */
@Component({
  selector: 'page-popover-more',
  imports: [ChoiceList],
  template: `<choice-list [choices]="choices" />`,
})
export class BibleReadParallelsMorePopoverPage {
  protected readonly choices = [
    { value: 'filters', icon: 'funnel', label: 'GENERAL_FILTER' },
    { value: 'settings-textsettings', icon: 'txt-fontsize', label: 'READ_MORE_TEXT_SETTINGS' },
  ];
}
