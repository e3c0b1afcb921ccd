import { Component, inject } from '@angular/core';
import { sheetItem } from '../../../components/category/read/popover.more/more-items';
import { ChoiceList, type PopoverChoice } from '../../../components/choice-list';
import { Dialog } from '../../../components/navigation/dialogs';

@Component({
  selector: 'page-popover-more',
  imports: [ChoiceList],
  template: `<choice-list [choices]="choices" />`,
})
export class PresenterMonitorMorePopoverPage {
  private readonly open = inject(Dialog).params as { musicsheetsAvailable: boolean; showMusicsheet: boolean };
  protected readonly choices: PopoverChoice[] = [
    ...(this.open.musicsheetsAvailable ? [sheetItem(this.open.showMusicsheet)] : []),
    ...(this.open.showMusicsheet
      ? []
      : [{ value: 'settings', icon: 'txt-fontsize', label: 'READ_MORE_TEXT_SETTINGS' }]),
    { value: 'fullscreen', icon: 'header-fullscreen', label: 'PRESENTER_MONITOR_MORE_FULLSCREEN' },
  ];
}
