import { Component } from '@angular/core';
import { ChoiceList } from '../../../../components/choice-list';

@Component({
  selector: 'page-notes-fulltext-more',
  imports: [ChoiceList],
  template: `<choice-list [choices]="choices" />`,
})
export class NotesFulltextMorePopoverPage {
  protected readonly choices = [
    { value: 'sorting', icon: 'general-sort', label: 'GENERAL_SORTING' },
    { value: 'settings-textsettings', icon: 'txt-fontsize', label: 'READ_MORE_TEXT_SETTINGS' },
  ];
}
