import type { QuickAccessView } from '../../../services/settings';

/** What the user can choose to have in the header; the others stand in the more popover, in this order. */
export const quickButtons: readonly { view: QuickAccessView; icon: string; label: string }[] = [
  { view: 'history', icon: 'time', label: 'READ_MORE_READ_HISTORY' },
  { view: 'search', icon: 'search', label: 'GENERAL_SEARCH' },
  { view: 'textsettings', icon: 'txt-fontsize', label: 'READ_MORE_TEXT_SETTINGS' },
  { view: 'annotations', icon: 'create', label: 'SECTION_ANNOTATIONS' },
  { view: 'bookmarks', icon: 'nav-bookmarks', label: 'SECTION_BOOKMARKS' },
  { view: 'highlights', icon: 'nav-highlights', label: 'SECTION_HIGHLIGHTS' },
];
