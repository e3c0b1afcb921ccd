/*
 * Gathers what differs between the five lists: text keys, the name of the options dialog and the
 * service behind each. The lists and their option screens look these up by kind and so can share
 * their code. A further kind has to be added to the type, to `listFacts` and to `services`.
 */
import { inject } from '@angular/core';
import type { PageName } from '../../components/navigation/pages';
import type { StackName, TabKey } from '../../services/tabs';
import { AnnotationsService } from '../../usercontent/annotations';
import { BookmarksService } from '../../usercontent/bookmarks';
import { HighlightsService } from '../../usercontent/highlights';
import { HistoryService } from '../../usercontent/history';
import { ReadService } from '../../usercontent/reading-list';

/** `read` is the reading list. */
export type ListKind = Extract<
  Exclude<TabKey, StackName>,
  'highlights' | 'bookmarks' | 'annotations' | 'read' | 'history'
>;

/** Keys of texts. */
export interface ListFacts {
  empty: string;
  /**
   * Names the dialog; with `-main` added it names the first screen in it.
   */
  options: PageName;
  /** Absent where entries go one by one. */
  confirmDeleteDate?: string;
  optionsTitle: string;
  deleteAll: string;
  confirmDeleteAll: string;
}

/**
 * Apart from `empty`, which is passed in because its ending varies, the names are derived from the
 * kind: `history` gives the page `history-home-options` and the text `HISTORY_CONFIRM_DELETE_ALL`.
 */
const facts = (kind: ListKind, empty: string): ListFacts => {
  const texts = kind.toUpperCase();
  return {
    empty,
    options: `${kind}-home-options`,
    confirmDeleteDate: kind === 'read' ? undefined : `${texts}_CONFIRM_DELETE`,
    optionsTitle: `${texts}_OPTIONS`,
    deleteAll: `${texts}_DELETE_ALL`,
    confirmDeleteAll: `${texts}_CONFIRM_DELETE_ALL`,
  };
};

export const listFacts: Record<ListKind, ListFacts> = {
  highlights: facts('highlights', 'HIGHLIGHTS_NO_HIGHLIGHTS'),
  bookmarks: facts('bookmarks', 'BOOKMARKS_NO_BOOKMARKS'),
  annotations: facts('annotations', 'ANNOTATIONS_NO_ANNOTATIONS'),
  read: facts('read', 'READ_NO_CONTENT'),
  history: facts('history', 'HISTORY_NO_CONTENT'),
};

/**
 * The classes serve as injection tokens for `listService`, whose result type is looked up here:
 * `read` yields a `ReadService`. As it calls `inject`, it may be used only in an injection context
 * such as a constructor or field initialiser.
 */
const services = {
  highlights: HighlightsService,
  bookmarks: BookmarksService,
  annotations: AnnotationsService,
  read: ReadService,
  history: HistoryService,
};

/** The service that keeps a list and the direction in which it is shown. */
export const listService = <K extends ListKind>(kind: K) =>
  inject<InstanceType<(typeof services)[K]>>(services[kind] as never);
