type Category = 'bible' | 'message' | 'kor' | 'songs' | 'poems';

/** Everything that is kept as a small value. The names are formats: what older versions stored is found under them. */
export type StoredKey =
  | 'settings'
  | 'savedTab'
  | 'homeWidgetsVisibility'
  | 'homeAlertsRead'
  | 'unsavedNotes'
  | 'unsavedTitles'
  | `unsaved${'Notes' | 'Titles' | 'Marks'}-${string}`
  | 'firstLaunchAfterUpdate'
  | `${Category | 'home' | 'notes'}RecentSearches`
  | `${Category}VerseSelection`
  | `${Category}VisibleTranslations`
  | `${Category}HomeNewEntries`
  | 'songsShowMusicsheet'
  | 'presenterOptions'
  | 'presentationKey'
  | 'PresentedCommunicatorAddressPortHistory'
  | 'bibleDisplayGrid'
  | 'bibleTitleShading'
  | 'bibleShowBookNumbers'
  | 'annotationsVisible'
  | 'highlightsVisible'
  | `saved${'Annotations' | 'Bookmarks' | 'Highlights' | 'History' | 'Read'}SortingMode`;
