import type { PopoverChoice } from '../../choice-list';

/** Changes how a home page shows its entries. The popover gives what was switched, as `{ name: on }`. */
export const displaySwitch = (name: string, on: boolean, label: string): PopoverChoice => ({
  value: { [name]: !on },
  label,
});

export const newEntriesSwitch = (on: boolean): PopoverChoice =>
  displaySwitch('new', on, on ? 'HOME_POPOVER_HIDE_NEW_ENTRIES' : 'HOME_POPOVER_SHOW_NEW_ENTRIES');
