import { Component, inject } from '@angular/core';
import { displaySwitch } from '../../../../components/category/home/display-switch';
import { ChoiceList } from '../../../../components/choice-list';
import { Dialog } from '../../../../components/navigation/dialogs';

/** Whether a chapter leads to its verses first. */
@Component({
  selector: 'page-popover-chapters',
  imports: [ChoiceList],
  template: `<choice-list [choices]="switches" />`,
})
export class BibleChaptersPopoverPage {
  private readonly verses = Boolean(inject(Dialog).params['verses']);
  protected readonly switches = [
    displaySwitch('verses', this.verses, `BIBLE_CHAPTERS_SETTINGS_${this.verses ? 'DISABLE' : 'ENABLE'}_VERSES`),
  ];
}
