import { Component, inject } from '@angular/core';
import { displaySwitch, newEntriesSwitch } from '../../../components/category/home/display-switch';
import { ChoiceList } from '../../../components/choice-list';
import { Dialog } from '../../../components/navigation/dialogs';
import { BrowserService } from '../../../services/browser';

/** How a home page shows its sermons and opens them; it has nothing to do with searching. */
@Component({
  selector: 'sermon-display',
  imports: [ChoiceList],
  template: `<choice-list [choices]="switches" />`,
})
export class SermonDisplay {
  private readonly shown = inject(Dialog).params as { showNewEntries: boolean; verseSelection: boolean };
  protected readonly switches = [
    // Only updates of installed modules bring new entries.
    ...(inject(BrowserService).browser ? [] : [newEntriesSwitch(this.shown.showNewEntries)]),
    displaySwitch(
      'verses',
      this.shown.verseSelection,
      `MSGKOR_HOME_SETTINGS_${this.shown.verseSelection ? 'DISABLE' : 'ENABLE'}_VERSES`,
    ),
  ];
}
