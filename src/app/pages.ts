import type { Page, PageName } from '../components/navigation/pages';

const unbuilt: Page = {
  load: () => import('../pages/tabs/unbuilt-section.page').then((m) => m.UnbuiltSectionPage),
};

/** Where each screen lies, by the name under which the others open it. */
export const pages: Record<PageName, Page> = {
  home: unbuilt,
  'bible-home': { ...unbuilt, segment: ['moduleId'] },
  'message-home': unbuilt,
  'kor-home': unbuilt,
  'books-home': { load: () => import('../pages/books/books.page').then((m) => m.BooksPage) },
  'dictionaries-home': {
    load: () => import('../pages/dictionaries/dictionaries.page').then((m) => m.DictionariesPage),
  },
  'media-home': { load: () => import('../pages/media/media.page').then((m) => m.MediaPage) },
  'songs-home': unbuilt,
  'poems-home': unbuilt,
  'notes-home': unbuilt,
  'highlights-home': unbuilt,
  'bookmarks-home': unbuilt,
  'annotations-home': unbuilt,
  'read-home': unbuilt,
  'history-home': unbuilt,
  'presenter-home': unbuilt,
  'statistics-home': { load: () => import('../pages/statistics/statistics.page').then((m) => m.StatisticsPage) },
  'settings-home': { load: () => import('../pages/settings/home/settings.page').then((m) => m.SettingsPage) },
  'settings-general': {
    load: () => import('../pages/settings/home/general/settings-general.page').then((m) => m.SettingsGeneralPage),
  },
};
