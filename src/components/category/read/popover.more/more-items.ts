import type { QuickAccessView } from '../../../../services/settings';
import type { PopoverChoice } from '../../../choice-list';
import { quickButtons } from '../quick-buttons';

/** What the page tells of the open text. */
export interface ReadMoreParams {
  quickAccess: QuickAccessView;
  inRead: boolean;
  annotationsCount: number;
  bookmarksCount: number;
  highlightsCount: number;
  fullscreenMode: boolean;
}

/** The actions of a read page that have no button of their own. The quick button stands in the header already. */
export function moreItems(open: ReadMoreParams): PopoverChoice[] {
  const views = quickButtons.filter(({ view }) => view !== open.quickAccess);
  const counts: Partial<Record<QuickAccessView, number>> = {
    annotations: open.annotationsCount,
    bookmarks: open.bookmarksCount,
    highlights: open.highlightsCount,
  };
  const quick = views.map(({ view, icon, label }): PopoverChoice => {
    const value = view === 'textsettings' ? 'settings' : view;
    return { value, icon, label, count: counts[view], leadsOn: view !== 'search' };
  });
  const marks = quick.findIndex(({ count }) => count !== undefined);
  return [
    { value: 'read', icon: 'heart', label: open.inRead ? 'GENERAL_REMOVE_FROM_READ' : 'GENERAL_ADD_TO_READ' },
    ...quick.slice(0, marks),
    { value: 'toggle-user-content', icon: 'eye', label: 'READ_MORE_USER_CONTENT', leadsOn: true },
    ...quick.slice(marks),
    { value: 'select', icon: 'list', label: 'READ_MORE_SELECT', leadsOn: true },
    {
      value: 'fullscreen',
      icon: 'header-fullscreen',
      label: open.fullscreenMode ? 'READ_MORE_DISABLE_FULLSCREEN_MODE' : 'READ_MORE_ENABLE_FULLSCREEN_MODE',
    },
  ];
}

/** Switches between the words of a song and its music sheet. */
export const sheetItem = (showMusicsheet: boolean): PopoverChoice =>
  showMusicsheet
    ? { value: 'lyrics', icon: 'txt-fontsize', label: 'SONGS_READ_MORE_LYRICS' }
    : { value: 'musicsheet', icon: 'nav-songs', label: 'SONGS_READ_MORE_MUSICSHEET' };
