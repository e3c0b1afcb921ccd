/*
 * Keeps the user's annotations on verses and the choice of whether they are shown. Storing,
 * sorting and removing are inherited from VerseMarks; this class supplies the kind of mark and
 * turns the arguments of each category into a place, a list of address parts that stops short of
 * the verse. Readers and removers take such a place to reach everything beneath it, while adding
 * and removing a single annotation pass on the full content parameters. Visibility is a separate
 * stored value and touches no annotation.
 */
import type { StoredValues } from '../platform/values';
import type { CategoryKey, ContentParams } from '../services/content-address';
import type { UserContentService } from '../services/user-content';
import type { MarkKind } from './storage/marks';
import { shownPlace } from './storage/place';
import type { LatestUserContentEntry } from './storage/records';
import { storedVisibility, VerseMarks } from './verse-marks';

interface AnnotationContent {
  /** The user's own markup; empty from the moment of creation until something is written. */
  text: string;
}

/**
 * `columns` and `empty` have to name the fields of AnnotationContent. The name matters beyond this
 * class: the backup check builds table names from it, such as `annotations_bible`, and refuses a
 * file that lacks one of them.
 */
export const annotationKind: MarkKind<AnnotationContent> = {
  name: 'annotations',
  version: 4,
  marks: 'verse',
  columns: ['text'],
  empty: { text: '' },
};

export class AnnotationsService extends VerseMarks<AnnotationContent> {
  private readonly visibility;
  /**
   * Comes from the same object that `visible` reads and writes, so a change through the setter and
   * this stream can't part ways.
   */
  readonly visible$;

  constructor(userContentService: UserContentService, values: StoredValues) {
    super(annotationKind, userContentService, values, 'savedAnnotationsSortingMode');
    this.visibility = storedVisibility(values, 'annotationsVisible');
    this.visible$ = this.visibility.value$;
  }

  deleteAllAnnotations(): Promise<void> {
    return this.deleteAll();
  }

  getLatestAnnotations(): Promise<LatestUserContentEntry[]> {
    return this.latest();
  }

  /** Whether the read screens show annotations. */
  get visible(): boolean {
    return this.visibility.value;
  }

  set visible(visible: boolean) {
    this.visibility.value = visible;
  }

  addAnnotation(category: CategoryKey, moduleId: number, contentParams: ContentParams, text: string): Promise<void> {
    return this.put(category, moduleId, contentParams, { text });
  }

  removeAnnotation(category: CategoryKey, moduleId: number, contentParams: ContentParams): Promise<void> {
    return this.remove(category, moduleId, contentParams);
  }

  /** Those of what a read screen shows, by verse: a song stands there in all its languages. */
  getCategoryAnnotations(category: CategoryKey, moduleId: number, contentParams: ContentParams) {
    // The place is derived from the parameters by `shownPlace`, unlike in the methods below, which
    // spell it out for one category.
    return this.below(category, moduleId, shownPlace(category, contentParams));
  }

  getBibleAnnotations(moduleId: number, bookNumber: number, chapterNumber: number) {
    // Without a verse number the place covers the whole chapter: [43, 3] holds 43, 3, 16.
    return this.below('bible', moduleId, [bookNumber, chapterNumber]);
  }

  getMessageAnnotations(moduleId: number, sermonDatetime: string, sermonTranslationId: number) {
    return this.below('message', moduleId, [sermonDatetime, sermonTranslationId]);
  }

  getKorAnnotations(moduleId: number, sermonDatetime: string, sermonTranslationId: number) {
    return this.below('kor', moduleId, [sermonDatetime, sermonTranslationId]);
  }

  getSongsAnnotations(moduleId: number, songNumber: number) {
    // No language is given, so the annotations of all the song's languages are found; a poem's
    // place names its language.
    return this.below('songs', moduleId, [songNumber]);
  }

  getPoemsAnnotations(moduleId: number, poemNumber: number, poemLanguageCode: string) {
    return this.below('poems', moduleId, [poemNumber, poemLanguageCode]);
  }

  removeCategoryAnnotations(category: CategoryKey, moduleId: number, contentParams: ContentParams): Promise<void> {
    return this.removeShown(category, moduleId, contentParams);
  }

  removeBibleAnnotations(moduleId: number, bookNumber: number, chapterNumber: number) {
    // The same place as in `getBibleAnnotations`. Each remover below matches its getter in this
    // way, and both have to change together, or a screen would clear something other than what it
    // shows.
    return this.removeBelow('bible', moduleId, [bookNumber, chapterNumber]);
  }

  removeMessageAnnotations(moduleId: number, sermonDatetime: string, sermonTranslationId: number) {
    return this.removeBelow('message', moduleId, [sermonDatetime, sermonTranslationId]);
  }

  removeKorAnnotations(moduleId: number, sermonDatetime: string, sermonTranslationId: number) {
    return this.removeBelow('kor', moduleId, [sermonDatetime, sermonTranslationId]);
  }

  removeSongsAnnotations(moduleId: number, songNumber: number) {
    return this.removeBelow('songs', moduleId, [songNumber]);
  }

  removePoemsAnnotations(moduleId: number, poemNumber: number, poemLanguageCode: string) {
    return this.removeBelow('poems', moduleId, [poemNumber, poemLanguageCode]);
  }
}
