/*
 * Ties the list by days to the kind `bookmarks`. Its own part is `deleteAll`, which the base class
 * runs when the options dialog returns `delete`.
 */
import { Component, inject } from '@angular/core';
import { BookmarksService } from '../../usercontent/bookmarks';
import { DateList } from './date-list';
import { ListFrame } from './list-frame';

/** Every verse with a bookmark. */
@Component({
  selector: 'page-bookmarks',
  imports: [ListFrame],
  template: `<list-frame [list]="this" />`,
})
export class BookmarksPage extends DateList {
  private readonly bookmarksService = inject(BookmarksService);

  constructor() {
    super('bookmarks');
  }

  protected deleteAll(): Promise<void> {
    return this.bookmarksService.deleteAllBookmarks();
  }
}
