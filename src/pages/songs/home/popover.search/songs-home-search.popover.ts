import { Component, inject } from '@angular/core';
import { DisplaySwitches, newEntriesSwitch } from '../../../../components/category/home/display-switches';
import { Dialog } from '../../../../components/navigation/dialogs';

/** The home page's display switch; it has nothing to do with searching. */
@Component({
  selector: 'page-popover-search',
  imports: [DisplaySwitches],
  template: `<display-switches [switches]="switches" />`,
})
export class SongsHomeSearchPopoverPage {
  protected readonly switches = [newEntriesSwitch(inject(Dialog).params['showNewEntries'])];
}
