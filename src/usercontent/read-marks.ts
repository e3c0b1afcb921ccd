/*
 * Keeps the marks for what has been read and answers which keys, or which single place, have one.
 * Questions go to marks.below with the start of a place: keys collects the key that follows it,
 * and marked takes a full place and asks whether anything was found. Changes go through
 * marks.change or marks.removeModules, and subscribers hear of them only after the storage has
 * finished, so a failed change sends no notice. The class holds no copy of the marks; each
 * question reads the storage again.
 */
import { Subject } from 'rxjs';
import type { AddressValue, CategoryKey, ContentParams } from '../services/content-address';
import type { RecordStorage } from '../services/storage/record-storage';
import type { UserContentService, UserContentUpdate } from '../services/user-content';
import { moduleIds, type Modules } from './listing';
import { markStorage } from './storage/mark-storage';
import type { MarkKind, Marks } from './storage/marks';
import { unitPlace, type Place } from './storage/place';

/**
 * A read mark says nothing beyond its place, so it has no columns of its own and its content is an
 * empty object.
 */
export const readMarkKind: MarkKind<object> = { name: 'statistics', version: 3, marks: 'unit', columns: [], empty: {} };

/** Marks what has been read: a Bible chapter, a sermon in one translation, a song or poem in one language. */
export class StatisticsService {
  readonly userContentUpdated = new Subject<UserContentUpdate>();
  /**
   * The same stream without next, for those who only listen.
   */
  readonly userContentUpdated$ = this.userContentUpdated.asObservable();
  /** Calls the step that fits this machine with the opened storage; without steps it only starts the opening. */
  readonly platformCheck: RecordStorage['check'];
  private readonly marks: Marks<object>;

  constructor(userContentService: UserContentService) {
    const { storage, marks } = markStorage(readMarkKind, userContentService);
    // Bound because check is handed on as a bare function and would otherwise lose its storage.
    this.platformCheck = storage.check.bind(storage);
    this.marks = marks;
  }

  /**
   * What the home page of a category marks as read: sermons, songs and poems by their first key; books of the Bible as
   * "19-3", with the number of chapters read.
   */
  getCategoryHomeRead(category: CategoryKey, moduleId: number): Promise<Set<AddressValue>> {
    // With an empty start, keys gives the first key of each place, such as the song number.
    return category === 'bible' ? this.getBibleReadBooks(moduleId) : this.keys(category, moduleId, []);
  }

  /**
   * Counts one for each marked chapter: marks at [43, 1], [43, 3] and [19, 1] give "43-2" and
   * "19-1". A book without marks is absent, so a count of 0 never occurs.
   */
  async getBibleReadBooks(moduleId: number): Promise<Set<string>> {
    const chapters = new Map<AddressValue, number>();
    for (const { place } of await this.marks.below('bible', moduleId, [])) {
      chapters.set(place[0], (chapters.get(place[0]) ?? 0) + 1);
    }
    return new Set([...chapters].map(([book, count]) => `${book}-${count}`));
  }

  getMessageReadSermons(moduleId: number): Promise<Set<string>> {
    // A sermon read in two translations has two marks but appears once, since the result is a set.
    return this.keys('message', moduleId, []);
  }

  getKorReadSermons(moduleId: number): Promise<Set<string>> {
    return this.keys('kor', moduleId, []);
  }

  getSongsReadSongs(moduleId: number): Promise<Set<number>> {
    return this.keys('songs', moduleId, []);
  }

  getPoemsReadPoems(moduleId: number): Promise<Set<number>> {
    return this.keys('poems', moduleId, []);
  }

  getBibleReadChapters(moduleId: number, bookNumber: number): Promise<Set<number>> {
    // The book is the start, so the key that follows is the chapter: of [43, 3] this gives 3.
    return this.keys('bible', moduleId, [bookNumber]);
  }

  getMessageReadTranslations(moduleId: number, sermonDatetime: string): Promise<Set<number>> {
    return this.keys('message', moduleId, [sermonDatetime]);
  }

  getKorReadTranslations(moduleId: number, sermonDatetime: string): Promise<Set<number>> {
    return this.keys('kor', moduleId, [sermonDatetime]);
  }

  getSongsReadLanguages(moduleId: number, songNumber: number): Promise<Set<string>> {
    return this.keys('songs', moduleId, [songNumber]);
  }

  getPoemsReadLanguages(moduleId: number, poemNumber: number): Promise<Set<string>> {
    return this.keys('poems', moduleId, [poemNumber]);
  }

  getCategoryEntryRead(category: CategoryKey, moduleId: number, contentParams: ContentParams): Promise<boolean> {
    // unitPlace brings the params of any category into the key order that the methods below write
    // out themselves.
    return this.marked(category, moduleId, unitPlace(category, contentParams));
  }

  getBibleReadEntry(moduleId: number, bookNumber: number, chapterNumber: number): Promise<boolean> {
    // The order is that of the stored place. Swapped, [3, 43] would ask for chapter 43 of book 3.
    return this.marked('bible', moduleId, [bookNumber, chapterNumber]);
  }

  getMessageReadEntry(moduleId: number, sermonDatetime: string, sermonTranslationId: number): Promise<boolean> {
    return this.marked('message', moduleId, [sermonDatetime, sermonTranslationId]);
  }

  getKorReadEntry(moduleId: number, sermonDatetime: string, sermonTranslationId: number): Promise<boolean> {
    return this.marked('kor', moduleId, [sermonDatetime, sermonTranslationId]);
  }

  getSongsReadEntry(moduleId: number, songNumber: number, songLanguageCode: string): Promise<boolean> {
    return this.marked('songs', moduleId, [songNumber, songLanguageCode]);
  }

  getPoemsReadEntry(moduleId: number, poemNumber: number, poemLanguageCode: string): Promise<boolean> {
    return this.marked('poems', moduleId, [poemNumber, poemLanguageCode]);
  }

  async markAsRead(category: CategoryKey, moduleId: number, contentParams: ContentParams): Promise<void> {
    // An item with content sets the mark, even though that content is empty; markAsUnread leaves
    // content out, and that removes it.
    await this.marks.change(category, moduleId, [{ place: unitPlace(category, contentParams), content: {} }]);
    this.userContentUpdated.next({ category: [category], moduleId: [moduleId], contentParams });
  }

  async markAsUnread(category: CategoryKey, moduleId: number, contentParams: ContentParams): Promise<void> {
    await this.marks.change(category, moduleId, [{ place: unitPlace(category, contentParams) }]);
    this.userContentUpdated.next({ category: [category], moduleId: [moduleId], contentParams });
  }

  async deleteByCategoryModule(category: CategoryKey, modules: Modules): Promise<void> {
    // Worked out once, so that the removal and the notice name the same modules. The notice has no
    // contentParams, as it concerns whole modules.
    const ids = moduleIds(modules);
    await this.marks.removeModules(category, ids);
    this.userContentUpdated.next({ category: [category], moduleId: ids });
  }

  private async marked(category: CategoryKey, moduleId: number, place: Place): Promise<boolean> {
    // A full place leaves no key to follow, so one found mark is enough.
    return (await this.marks.below(category, moduleId, place)).length > 0;
  }

  /** The keys that follow the start of a place: sermons of a module, or chapters of a book. */
  private async keys<Key extends AddressValue>(category: CategoryKey, moduleId: number, start: Place) {
    const marks = await this.marks.below(category, moduleId, start);
    // The length of the start is the index of the next key: 0 for [], 1 for [43]. The cast isn't
    // checked at run time, so the caller's return type must fit the category.
    return new Set(marks.map(({ place }) => place[start.length] as Key));
  }
}
