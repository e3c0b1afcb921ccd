/** The 18 tabs; a tab's place in this list is its index everywhere. */
export const tabs = [
  { key: 'home', root: 'home', title: 'Home', icon: 'home', stored: true },
  { key: 'bible', root: 'bible-home', title: 'Bible', icon: 'nav-bible', stored: true },
  { key: 'message', root: 'message-home', title: 'Message', icon: 'nav-message', stored: true },
  { key: 'kor', root: 'kor-home', title: 'Kor', icon: 'nav-kor', stored: true },
  { key: 'books', root: 'books-home', title: 'Books', icon: 'nav-books', stored: false },
  { key: 'dictionaries', root: 'dictionaries-home', title: 'Dictionaries', icon: 'nav-dictionaries', stored: false },
  { key: 'media', root: 'media-home', title: 'Media', icon: 'md-images', stored: false },
  { key: 'songs', root: 'songs-home', title: 'Songs', icon: 'nav-songs', stored: true },
  { key: 'poems', root: 'poems-home', title: 'Poems', icon: 'nav-poems', stored: true },
  { key: 'notes', root: 'notes-home', title: 'Notes', icon: 'nav-notes', stored: true },
  { key: 'highlights', root: 'highlights-home', title: 'Highlights', icon: 'nav-highlights', stored: false },
  { key: 'bookmarks', root: 'bookmarks-home', title: 'Bookmarks', icon: 'nav-bookmarks', stored: false },
  { key: 'annotations', root: 'annotations-home', title: 'Annotations', icon: 'create', stored: false },
  { key: 'read', root: 'read-home', title: 'Read', icon: 'heart', stored: false },
  { key: 'history', root: 'history-home', title: 'History', icon: 'time', stored: false },
  { key: 'presenter', root: 'presenter-home', title: 'Presenter', icon: 'desktop', stored: false },
  { key: 'statistics', root: 'statistics-home', title: 'Statistics', icon: 'nav-stats', stored: false },
  { key: 'settings', root: 'settings-home', title: 'Settings', icon: 'nav-settings', stored: false },
] as const;

/**
 * The literal union of all the keys, thanks to `as const` on the list: a tab added there joins
 * this type by itself.
 */
export type TabKey = (typeof tabs)[number]['key'];

/** The tabs whose screens are found again after a restart. */
export type StackName = Extract<(typeof tabs)[number], { stored: true }>['key'];
/**
 * In tab order: home, bible, message, kor, songs, poems, notes. The one-element or empty array
 * lets the test of `stored` narrow `tab.key` to StackName, so no cast is needed and the list can't
 * drift from the type.
 */
export const stackNames = tabs.flatMap((tab): StackName[] => (tab.stored ? [tab.key] : []));

/**
 * Written by hand, so each number has to equal the place of the same key in `tabs`: inserting or
 * moving a tab there shifts every later one here. Songs stand at 7 because books, dictionaries and
 * media, which have no entry here, take 4 to 6; statistics at 16 is left out as well.
 */
export const TabIndex = {
  home: 0,
  bible: 1,
  message: 2,
  kor: 3,
  songs: 7,
  poems: 8,
  notes: 9,
  highlights: 10,
  bookmarks: 11,
  annotations: 12,
  read: 13,
  history: 14,
  presenter: 15,
  settings: 17,
} as const;
