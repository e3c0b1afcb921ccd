/*
 * Keeps bookmarks as verse marks without content: a record at a verse is itself the bookmark. The
 * public methods fix a category or the shape of a place and hand the work to the inherited
 * `VerseMarks` methods. Reads by place all pass through `marked`, which reduces the map from
 * `below` to the set of its verses. Places leave out the verse, so one call covers a whole
 * chapter, sermon, song or poem.
 */
import type { StoredValues } from '../platform/values';
import type { CategoryKey, ContentParams } from '../services/content-address';
import type { UserContentService } from '../services/user-content';
import type { MarkKind } from './storage/marks';
import { shownPlace, type Place, type VerseKey } from './storage/place';
import type { LatestUserContentEntry } from './storage/records';
import { VerseMarks } from './verse-marks';

/**
 * With no columns of its own, a stored bookmark has just its place and its times. The version is
 * that of the object database in the web edition.
 */
export const bookmarkKind: MarkKind<object> = {
  name: 'bookmarks',
  version: 4,
  marks: 'verse',
  columns: [],
  empty: {},
};

export class BookmarksService extends VerseMarks<object> {
  constructor(userContentService: UserContentService, values: StoredValues) {
    // The last argument is the key of the list's sorting mode among the stored values; under
    // another key a saved order would not be found again.
    super(bookmarkKind, userContentService, values, 'savedBookmarksSortingMode');
  }

  deleteAllBookmarks(): Promise<void> {
    return this.deleteAll();
  }

  getLatestBookmarks(): Promise<LatestUserContentEntry[]> {
    return this.latest();
  }

  addBookmark(category: CategoryKey, moduleId: number, contentParams: ContentParams): Promise<void> {
    // The content is the empty object because `columns` names nothing to fill.
    return this.put(category, moduleId, contentParams, {});
  }

  deleteBookmark(category: CategoryKey, moduleId: number, contentParams: ContentParams): Promise<void> {
    return this.remove(category, moduleId, contentParams);
  }

  /** Those of what a read screen shows, by verse: a song stands there in all its languages. */
  getCategoryBookmarks(category: CategoryKey, moduleId: number, contentParams: ContentParams) {
    return this.marked(category, moduleId, shownPlace(category, contentParams));
  }

  getBibleBookmarks(moduleId: number, bookNumber: number, chapterNumber: number) {
    return this.marked('bible', moduleId, [bookNumber, chapterNumber]);
  }

  getMessageBookmarks(moduleId: number, sermonDatetime: string, sermonTranslationId: number) {
    return this.marked('message', moduleId, [sermonDatetime, sermonTranslationId]);
  }

  getKorBookmarks(moduleId: number, sermonDatetime: string, sermonTranslationId: number) {
    return this.marked('kor', moduleId, [sermonDatetime, sermonTranslationId]);
  }

  getSongsBookmarks(moduleId: number, songNumber: number) {
    // The language code is left out on purpose, so the marks of all languages of the song come
    // together. For poems the language belongs to the place.
    return this.marked('songs', moduleId, [songNumber]);
  }

  getPoemsBookmarks(moduleId: number, poemNumber: number, poemLanguageCode: string) {
    return this.marked('poems', moduleId, [poemNumber, poemLanguageCode]);
  }

  removeCategoryBookmarks(category: CategoryKey, moduleId: number, contentParams: ContentParams): Promise<void> {
    // Takes the address as it is; `getCategoryBookmarks` must turn it into a place with
    // `shownPlace` first.
    return this.removeShown(category, moduleId, contentParams);
  }

  removeBibleBookmarks(moduleId: number, bookNumber: number, chapterNumber: number) {
    return this.removeBelow('bible', moduleId, [bookNumber, chapterNumber]);
  }

  removeMessageBookmarks(moduleId: number, sermonDatetime: string, sermonTranslationId: number) {
    return this.removeBelow('message', moduleId, [sermonDatetime, sermonTranslationId]);
  }

  removeKorBookmarks(moduleId: number, sermonDatetime: string, sermonTranslationId: number) {
    return this.removeBelow('kor', moduleId, [sermonDatetime, sermonTranslationId]);
  }

  removeSongsBookmarks(moduleId: number, songNumber: number) {
    // Without a language in the place, this removes the song's bookmarks in every language.
    return this.removeBelow('songs', moduleId, [songNumber]);
  }

  removePoemsBookmarks(moduleId: number, poemNumber: number, poemLanguageCode: string) {
    return this.removeBelow('poems', moduleId, [poemNumber, poemLanguageCode]);
  }

  /**
   * The values of the map say nothing for a bookmark, so callers get the keys alone and ask with
   * `has`.
   */
  private async marked(category: CategoryKey, moduleId: number, place: Place): Promise<Set<VerseKey>> {
    return new Set((await this.below(category, moduleId, place)).keys());
  }
}
