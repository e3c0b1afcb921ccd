import { Component, inject } from '@angular/core';
import { DisplaySwitches, newEntriesSwitch } from '../../../components/category/home/display-switches';
import { Dialog } from '../../../components/navigation/dialogs';
import { BrowserService } from '../../../services/browser';

/** How a home page shows its sermons and opens them; it has nothing to do with searching. */
@Component({
  selector: 'sermon-display',
  imports: [DisplaySwitches],
  template: `<display-switches [switches]="switches" />`,
})
export class SermonDisplay {
  private readonly shown = inject(Dialog).params as { showNewEntries: boolean; verseSelection: boolean };
  protected readonly switches = [
    // Only updates of installed modules bring new entries.
    ...(inject(BrowserService).browser ? [] : [newEntriesSwitch(this.shown.showNewEntries)]),
    {
      name: 'verses',
      on: this.shown.verseSelection,
      label: `MSGKOR_HOME_SETTINGS_${this.shown.verseSelection ? 'DISABLE' : 'ENABLE'}_VERSES`,
    },
  ];
}
