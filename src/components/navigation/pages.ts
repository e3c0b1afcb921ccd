import { InjectionToken, type Type } from '@angular/core';

/** The screens that exist. `app/pages.ts` says where each lies; a name that is missing on either side fails the build. */
export type PageName =
  | 'home'
  | 'home-fulltext'
  | 'home-fulltext-more'
  | 'home-search-advanced'
  | 'home-settings'
  | 'home-subscribe'
  | 'home-welcome'
  | 'bible-home'
  | `${'message' | 'kor'}-${SermonPage}`
  | 'books-home'
  | 'dictionaries-home'
  | 'media-home'
  | 'songs-home'
  | 'poems-home'
  | 'notes-home'
  | 'notes-modal'
  | 'notes-modal-options'
  | 'notes-modal-categories'
  | 'notes-modal-category'
  | 'notes-modal-note'
  | 'notes-category'
  | 'notes-edit'
  | 'notes-edit-more'
  | 'notes-edit-export'
  | 'notes-home-options'
  | 'notes-home-options-main'
  | 'notes-home-options-sorting'
  | 'notes-category-options'
  | 'notes-category-options-main'
  | 'notes-category-options-sorting'
  | 'notes-search-advanced'
  | 'notes-fulltext'
  | 'notes-fulltext-more'
  | 'highlights-home'
  | 'bookmarks-home'
  | 'annotations-home'
  | 'read-home'
  | 'history-home'
  | `${'highlights' | 'bookmarks' | 'annotations' | 'read' | 'history'}-home-options${'' | '-main' | '-sorting'}`
  | 'presenter-home'
  | 'presenter-monitor'
  | 'presenter-monitor-more'
  | 'presenter-qr'
  | 'statistics-home'
  | 'settings-home'
  | 'settings-general'
  | 'settings-account'
  | 'settings-general-referencestyle'
  | 'settings-content'
  | 'settings-downloads'
  | 'settings-downloads-modules'
  | 'settings-downloads-entries'
  | 'settings-downloads-translations'
  | 'settings-downloads-beta'
  | 'settings-help'
  | 'settings-about'
  | 'bible-chapters'
  | 'bible-chapters-popover'
  | 'bible-verses'
  | 'bible-home-modules'
  | 'bible-home-search'
  | 'bible-modules'
  | 'bible-read'
  | 'bible-read-modules'
  | 'bible-fulltext'
  | 'bible-fulltext-more'
  | 'bible-read-parallels'
  | 'bible-read-parallels-more'
  | 'bible-read-translations'
  | 'bible-read-translations-nav'
  | 'message-read'
  | 'kor-read'
  | 'songs-home-modules'
  | 'songs-home-search'
  | 'songs-translations'
  | 'songs-read'
  | 'songs-fulltext-more'
  | 'songs-fulltext'
  | 'songs-read-more'
  | 'poems-home-modules'
  | 'poems-home-search'
  | 'poems-translations'
  | 'poems-read'
  | 'poems-fulltext-more'
  | 'poems-fulltext'
  | 'poems-read-languages'
  | 'songs-read-translations'
  | 'poems-read-translations'
  | 'read-more'
  | 'read-select'
  | 'read-usercontent'
  | 'history-read'
  | 'settings-textsettings';

type SermonPage =
  | 'home'
  | 'home-modules'
  | 'home-search'
  | 'translations'
  | 'verses'
  | 'read'
  | 'read-modules'
  | 'read-translations'
  | 'read-translations-nav'
  | 'fulltext'
  | 'fulltext-more';

export interface Page {
  /** Loads the page the first time its name is used. */
  load: () => Promise<Type<unknown>>;
  /** The parameters that stand behind the page's name in the address. */
  segment?: readonly string[];
}

export type PageTable = Readonly<Record<string, Page>>;

export const PAGES = new InjectionToken<PageTable>('The pages by name');

/** Plain JSON data: it is stored with the tab's open screens. */
export type ScreenParams = Record<string, any>;
