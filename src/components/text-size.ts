import type { Dialogs } from './navigation/dialogs';

/** For lists of texts, of whose looks only the size can be chosen. */
export function openTextSize(dialogs: Dialogs, event: Event): void {
  void dialogs.popover('settings-textsettings', event, { showAlignment: false, showThemes: false, showFont: false });
}
