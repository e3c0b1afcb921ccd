import { Component, inject } from '@angular/core';
import { displaySwitch } from '../../../../components/category/home/display-switch';
import { ChoiceList, type PopoverChoice } from '../../../../components/choice-list';
import { Dialog } from '../../../../components/navigation/dialogs';

/** How the home page shows the books: as a grid or a list, with shaded titles, with numbers. */
export interface BookDisplay {
  grid: boolean;
  shading: boolean;
  numbers: boolean;
}

/** The home page's display switches; it has nothing to do with searching. */
@Component({
  selector: 'page-popover-search',
  imports: [ChoiceList],
  template: `<choice-list [choices]="switches" />`,
})
export class BibleHomeSearchPopoverPage {
  protected readonly switches = displaySwitches(inject(Dialog).params as BookDisplay);
}

function displaySwitches(display: BookDisplay): PopoverChoice[] {
  const { grid, shading, numbers } = display;
  const one = (name: keyof BookDisplay, label: string) =>
    displaySwitch(name, display[name], `BIBLE_HOME_SETTINGS_${label}`);
  return [
    one('grid', grid ? 'LISTING' : 'GRID'),
    one('shading', shading ? 'DISABLE_SHADING' : 'ENABLE_SHADING'),
    // The grid shows no numbers.
    ...(grid ? [] : [one('numbers', numbers ? 'HIDE_NUMBERS' : 'SHOW_NUMBERS')]),
  ];
}
