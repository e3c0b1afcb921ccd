import type { StoredKey } from '../platform/stored-keys';
import type { StoredValues } from '../platform/values';
import type { CategoryKey, ContentParams } from '../services/content-address';
import type { UserContentService } from '../services/user-content';
import { UserContentListing } from './listing';
import { verseMarkStorage } from './storage/mark-storage';
import type { MarkKind, Marks } from './storage/marks';
import { shownPlace, verseKey, versePlace, type Place, type VerseKey } from './storage/place';

/** What highlights, annotations and bookmarks have in common: a verse carries at most one of each. */
export abstract class VerseMarks<Content extends object> extends UserContentListing {
  private readonly marks: Marks<Content>;

  constructor(
    kind: MarkKind<Content>,
    userContentService: UserContentService,
    values: StoredValues,
    sortingModeKey: StoredKey,
  ) {
    const { storage, marks, list } = verseMarkStorage(kind, userContentService);
    super(storage, list, values, sortingModeKey);
    this.marks = marks;
  }

  protected removeModules(category: CategoryKey, moduleIds: number[]): Promise<void> {
    return this.marks.removeModules(category, moduleIds);
  }

  protected async put(category: CategoryKey, moduleId: number, contentParams: ContentParams, content: Content) {
    await this.marks.put(category, moduleId, versePlace(category, contentParams), content);
    this.userContentUpdated.next({ category: [category], moduleId: [moduleId], contentParams });
  }

  protected async remove(category: CategoryKey, moduleId: number, contentParams: ContentParams) {
    await this.marks.remove(category, moduleId, versePlace(category, contentParams));
    this.userContentUpdated.next({ category: [category], moduleId: [moduleId], contentParams });
  }

  /** The marks of the verses below a place, in the order of the text. */
  protected async below(
    category: CategoryKey,
    moduleId: number,
    place: Place,
  ): Promise<Map<VerseKey, Content & { timestamp: number }>> {
    const marks = await this.marks.below(category, moduleId, place);
    return new Map(
      marks.map(({ place, content, timestamp }) => [verseKey(category, place), { ...content, timestamp }]),
    );
  }

  protected removeBelow(category: CategoryKey, moduleId: number, place: Place): Promise<void> {
    return this.marks.removeBelow(category, moduleId, place);
  }

  protected async removeShown(category: CategoryKey, moduleId: number, contentParams: ContentParams): Promise<void> {
    await this.removeBelow(category, moduleId, shownPlace(category, contentParams));
    this.userContentUpdated.next({ category: [category], moduleId: [moduleId], contentParams });
  }
}
