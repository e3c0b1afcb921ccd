/*
 * Supplies the pages of the reading list, their single group and the removal of one entry or of
 * all. The base class asks for a page, has titles added, sorts the entries and then calls
 * `grouped`. A single removal starts in the frame, whose `removed` event carries the entry.
 */
import { Component, inject } from '@angular/core';
import type { CategoryKey } from '../../services/content-address';
import { ReadService } from '../../usercontent/reading-list';
import type { ReadingListEntry } from '../../usercontent/storage/entries';
import { ListFrame } from './list-frame';
import { type ListedEntry, type ListGroup, type ListPage, UserContentList } from './user-content-list';

/** The reading list: what the reader has put aside, in one piece and without days. */
@Component({
  selector: 'page-read',
  imports: [ListFrame],
  template: `<list-frame [list]="this" (removed)="removeFromReadById($any($event))" />`,
})
export class ReadPage extends UserContentList<ReadingListEntry> {
  private readonly readService = inject(ReadService);

  constructor() {
    super('read');
  }

  protected async readPage(
    categories: Set<CategoryKey>,
    direction: 1 | -1,
    wanted: number,
  ): Promise<ListPage<ReadingListEntry>> {
    const pageCount = await this.readService.getPageCount(categories);
    // Deletions can leave the wanted page beyond the end: with 3 pages, 5 becomes 2. With no pages
    // the inner result is -1, which the outer `max` lifts to 0.
    const pageCurrent = Math.max(0, Math.min(wanted, pageCount - 1));
    return { pageCount, pageCurrent, entries: await this.readService.getListing(categories, direction, pageCurrent) };
  }

  /**
   * No entries give no group at all, rather than an empty one.
   */
  protected grouped(entries: ListedEntry<ReadingListEntry>[]): ListGroup<ReadingListEntry>[] {
    return entries.length ? [{ date: '', visible: true, entries }] : [];
  }

  protected deleteAll(): Promise<void> {
    return this.readService.deleteAllReadEntries();
  }

  /**
   * Goes through `deleted`, which reports a failure and reads the list again either way.
   */
  protected async removeFromReadById({ category, id }: ReadingListEntry): Promise<void> {
    await this.deleted(() => this.readService.removeFromReadById(category, id));
  }
}
