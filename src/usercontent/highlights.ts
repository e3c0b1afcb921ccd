/*
 * Keeps highlights as verse marks whose content is the coloured markup and the list of its
 * colours. Changes and reads go to the inherited `VerseMarks` methods; the methods here supply the
 * category and a place without its verse, so one call covers all verses below it. Besides the
 * marks, the service holds one stored setting, whether highlights are shown, which the accessors
 * and `visible$` share. That setting does not filter what the read methods return.
 */
import type { StoredValues } from '../platform/values';
import type { CategoryKey, ContentParams } from '../services/content-address';
import type { UserContentService } from '../services/user-content';
import type { MarkKind } from './storage/marks';
import { shownPlace } from './storage/place';
import type { LatestUserContentEntry } from './storage/records';
import { storedVisibility, VerseMarks } from './verse-marks';

/**
 * Callers supply both fields together; `addHighlight` passes them on without working out one from
 * the other.
 */
interface HighlightContent {
  /** The verse's markup with its highlight elements. */
  text: string;
  /** The colours that occur in it. */
  indexes: number[];
}

export type Highlight = HighlightContent & { timestamp: number };

/**
 * `columns` names the fields stored beside place and times. `empty` is what a removed highlight is
 * left with: its record stays, with no text and no colours.
 */
export const highlightKind: MarkKind<HighlightContent> = {
  name: 'highlights',
  version: 4,
  marks: 'verse',
  columns: ['indexes', 'text'],
  empty: { text: '', indexes: [] },
};

export class HighlightsService extends VerseMarks<HighlightContent> {
  /**
   * The types of this field and the next are inferred from the assignments in the constructor.
   */
  private readonly visibility;
  readonly visible$;

  constructor(userContentService: UserContentService, values: StoredValues) {
    super(highlightKind, userContentService, values, 'savedHighlightsSortingMode');
    // Comes after `super`, before which `this` cannot be used. Observers and the accessors below
    // work on the same object, so they cannot disagree.
    this.visibility = storedVisibility(values, 'highlightsVisible');
    this.visible$ = this.visibility.value$;
  }

  deleteAllHighlights(): Promise<void> {
    return this.deleteAll();
  }

  getLatestHighlights(): Promise<LatestUserContentEntry[]> {
    return this.latest();
  }

  /** Whether the read screens show highlights. */
  get visible(): boolean {
    return this.visibility.value;
  }

  set visible(visible: boolean) {
    this.visibility.value = visible;
  }

  addHighlight(
    category: CategoryKey,
    moduleId: number,
    contentParams: ContentParams,
    text: string,
    indexes: number[],
  ): Promise<void> {
    // The verse of a song carries its own language: with `songLanguageCode` `de` and verse `en-3`,
    // the record has language `en` and verse 3.
    return this.put(category, moduleId, contentParams, { text, indexes });
  }

  removeHighlight(category: CategoryKey, moduleId: number, contentParams: ContentParams): Promise<void> {
    return this.remove(category, moduleId, contentParams);
  }

  /** Those of what a read screen shows, by verse: a song stands there in all its languages. */
  getCategoryHighlights(category: CategoryKey, moduleId: number, contentParams: ContentParams) {
    // Gives the whole map, since the text and colours are needed to show a highlight.
    return this.below(category, moduleId, shownPlace(category, contentParams));
  }

  getBibleHighlights(moduleId: number, bookNumber: number, chapterNumber: number) {
    return this.below('bible', moduleId, [bookNumber, chapterNumber]);
  }

  getMessageHighlights(moduleId: number, sermonDatetime: string, sermonTranslationId: number) {
    return this.below('message', moduleId, [sermonDatetime, sermonTranslationId]);
  }

  getKorHighlights(moduleId: number, sermonDatetime: string, sermonTranslationId: number) {
    return this.below('kor', moduleId, [sermonDatetime, sermonTranslationId]);
  }

  getSongsHighlights(moduleId: number, songNumber: number) {
    // The number alone stands for the song in all languages; poems below need their language too.
    return this.below('songs', moduleId, [songNumber]);
  }

  getPoemsHighlights(moduleId: number, poemNumber: number, poemLanguageCode: string) {
    return this.below('poems', moduleId, [poemNumber, poemLanguageCode]);
  }

  removeCategoryHighlights(category: CategoryKey, moduleId: number, contentParams: ContentParams): Promise<void> {
    return this.removeShown(category, moduleId, contentParams);
  }

  removeBibleHighlights(moduleId: number, bookNumber: number, chapterNumber: number) {
    return this.removeBelow('bible', moduleId, [bookNumber, chapterNumber]);
  }

  removeMessageHighlights(moduleId: number, sermonDatetime: string, sermonTranslationId: number) {
    return this.removeBelow('message', moduleId, [sermonDatetime, sermonTranslationId]);
  }

  removeKorHighlights(moduleId: number, sermonDatetime: string, sermonTranslationId: number) {
    return this.removeBelow('kor', moduleId, [sermonDatetime, sermonTranslationId]);
  }

  removeSongsHighlights(moduleId: number, songNumber: number) {
    // Reaches as far as `getSongsHighlights` reads, across all languages of the song.
    return this.removeBelow('songs', moduleId, [songNumber]);
  }

  removePoemsHighlights(moduleId: number, poemNumber: number, poemLanguageCode: string) {
    return this.removeBelow('poems', moduleId, [poemNumber, poemLanguageCode]);
  }
}
