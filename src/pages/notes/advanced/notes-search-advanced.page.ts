/*
 * Connects a full-text search with the notes and opens the results on a page of their own. The
 * ranges are computed from the loaded categories, and the search remembers its range only as a
 * position in them. Each entry therefore reads the categories again and then looks up the position
 * anew.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { FulltextSearch, type SearchRange } from '../../../components/category/home/fulltext-search';
import { SearchFrame } from '../../../components/category/home/search-frame';
import { Screen } from '../../../components/navigation/screen';
import { Texts } from '../../../components/text.pipe';
import { LoggerService } from '../../../services/logger';
import { asMarkup } from '../../../services/mark-text';
import { type NoteCategory, uncategorized } from '../../../usercontent/notes/note';
import { NotesService } from '../../../usercontent/notes/notes';

/** Looks for words in all notes, in those of a category or in those without one. */
@Component({
  selector: 'page-notes-search-advanced',
  imports: [SearchFrame],
  template: `<search-frame [search]="search" rangeLabel="NOTES_EDIT_CATEGORY" />`,
})
export class NotesSearchAdvancedPage {
  private readonly screen = inject(Screen);
  private readonly notes = inject(NotesService);
  private readonly texts = inject(Texts);
  private readonly logger = inject(LoggerService);
  private readonly categories = signal<readonly NoteCategory[]>([]);
  /**
   * Two fixed ranges come first, so the first category stands at position 2.
   */
  private readonly ranges = computed<SearchRange[]>(() => [
    { title: this.texts.get('ADVANCED_BOOK_RANGE_ALL'), books: [] },
    { title: this.texts.get('NOTES_UNCATEGORIZED'), books: [uncategorized] },
    ...this.categories().map(({ id, title }) => ({ title: asMarkup(title), books: [id] })),
  ]);
  /**
   * Fields are initialised in order, so ranges has to stand above this one.
   */
  readonly search = new FulltextSearch(this.notes, {
    ranges: this.ranges,
    textKey: 'searchInputValue',
    // The results page gets the ids of the range, which stay right when positions shift.
    open: (search, { books }) => this.screen.push('notes-fulltext', { ...search, books }),
  });

  /** Comes from a list of notes, whose category it begins with. A chosen one can have got another position since. */
  async ionViewWillEnter(): Promise<void> {
    // Has to be read before the categories are replaced, as the position belongs to the old list.
    const chosen = this.categories().length ? this.ranges()[this.search.bookFilter()].books[0] : undefined;
    try {
      this.categories.set(await this.notes.getCategories());
    } catch (e) {
      // After a failed read the former categories stay, and the steps below go on with them.
      this.logger.error(e);
    }
    const { categoryId, bookFilter } = this.screen.params;
    // A bookFilter among the params keeps categoryId from deciding the range.
    const wanted = chosen ?? (bookFilter === undefined ? categoryId : undefined);
    if (wanted === undefined) return;
    // With categories 7 and 9, a wanted 9 gives position 3; one that is gone gives -1, which
    // becomes 0, all notes.
    const position = Math.max(
      this.ranges().findIndex(({ books }) => books[0] === wanted),
      0,
    );
    if (position !== this.search.bookFilter()) this.search.change({ bookFilter: position });
  }
}
