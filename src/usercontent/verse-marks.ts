/*
 * Lets a subclass for one kind of mark write, read and remove marks by category, module and
 * content params. Params become a place before the marks object sees them, and places become verse
 * keys on the way back. One call to verseMarkStorage yields both what the base class lists from
 * and the marks object written to here. changeVerses, put and removeShown await their write before
 * they emit on userContentUpdated, so a subscriber that reads again finds the new state.
 */
import type { StoredKey } from '../platform/stored-keys';
import type { StoredValues } from '../platform/values';
import type { CategoryKey, ContentParams } from '../services/content-address';
import { StoredChoice } from '../services/stored-choice';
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
    const { storage, marks, list } = verseMarkStorage(kind, userContentService, values);
    // `this` can't be used before super() has run, so marks waits in a constant until then.
    super(storage, list, values, sortingModeKey);
    this.marks = marks;
  }

  protected removeModules(category: CategoryKey, moduleIds: number[]): Promise<void> {
    return this.marks.removeModules(category, moduleIds);
  }

  /** The marks of several verses of one text, all or none. A verse without content loses its mark. */
  async changeVerses(
    category: CategoryKey,
    moduleId: number,
    unit: ContentParams,
    verses: ReadonlyMap<VerseKey, Content | undefined>,
  ): Promise<void> {
    // The verse number is laid over the unit: book 43, chapter 3 with the keys 16 and 17 gives two
    // places. Undefined content stays in the list, since it is what asks for a removal.
    const changes = Array.from(verses, ([verseNumber, content]) => ({
      place: versePlace(category, { ...unit, verseNumber } as ContentParams),
      content,
    }));
    await this.marks.change(category, moduleId, changes);
    this.userContentUpdated.next({ category: [category], moduleId: [moduleId], contentParams: unit });
  }

  protected async put(category: CategoryKey, moduleId: number, contentParams: ContentParams, content?: Content) {
    await this.marks.change(category, moduleId, [{ place: versePlace(category, contentParams), content }]);
    this.userContentUpdated.next({ category: [category], moduleId: [moduleId], contentParams });
  }

  /**
   * Leaving out the content makes put take the mark away, and the event goes out as for any
   * change.
   */
  protected remove(category: CategoryKey, moduleId: number, contentParams: ContentParams) {
    return this.put(category, moduleId, contentParams);
  }

  /** The marks of the verses below a place, in the order of the text. */
  protected async below(
    category: CategoryKey,
    moduleId: number,
    place: Place,
  ): Promise<Map<VerseKey, Content & { timestamp: number }>> {
    const marks = await this.marks.below(category, moduleId, place);
    // A Map keeps the order of insertion, so the order of the list carries over. The timestamp
    // comes last and wins over one in the content.
    return new Map(
      marks.map(({ place, content, timestamp }) => [verseKey(category, place), { ...content, timestamp }]),
    );
  }

  /**
   * Emits nothing itself, unlike removeShown; a caller that needs the event has to send it.
   */
  protected removeBelow(category: CategoryKey, moduleId: number, place: Place): Promise<void> {
    return this.marks.removeBelow(category, moduleId, place);
  }

  protected async removeShown(category: CategoryKey, moduleId: number, contentParams: ContentParams): Promise<void> {
    await this.removeBelow(category, moduleId, shownPlace(category, contentParams));
    this.userContentUpdated.next({ category: [category], moduleId: [moduleId], contentParams });
  }
}

/** Whether the read screens show a kind of mark: they do until the user says otherwise. */
export function storedVisibility(values: StoredValues, key: StoredKey): StoredChoice<boolean> {
  if (values.get(key) === null) values.set(key, '1');
  return new StoredChoice<boolean>(values, key, true);
}
