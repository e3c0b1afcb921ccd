import { Directive } from '@angular/core';
import type { CategoryKey } from '../../services/content-address';
import type { UserContentListing } from '../../usercontent/listing';
import type { UserContentListingEntry } from '../../usercontent/storage/records';
import { listFacts, type ListKind, listService } from './list-kinds';
import { type ListedEntry, type ListGroup, type ListPage, UserContentList } from './user-content-list';

/** A list by days, each of which can be folded away or deleted. */
@Directive()
export abstract class DateList extends UserContentList<UserContentListingEntry> {
  private readonly days: UserContentListing;

  constructor(kind: Exclude<ListKind, 'read'>) {
    super(kind);
    this.days = listService(kind);
  }

  protected async readPage(
    categories: Set<CategoryKey>,
    direction: 1 | -1,
    wanted: number,
  ): Promise<ListPage<UserContentListingEntry>> {
    const pages = await this.days.getDates(categories, direction);
    const pageCurrent = Math.max(0, Math.min(wanted, pages.length - 1));
    const [from, to] = [...(pages[pageCurrent] ?? ['', ''])].sort();
    return {
      pageCount: pages.length,
      pageCurrent,
      entries: await this.days.getListing(categories, from, to),
    };
  }

  /** In the order of the entries. Days stay as the user has left them; of a list or page of new ones the first is open. */
  protected grouped(
    entries: ListedEntry<UserContentListingEntry>[],
    before: readonly ListGroup<UserContentListingEntry>[],
  ): ListGroup<UserContentListingEntry>[] {
    const open = new Set(before.filter(({ visible }) => visible).map(({ date }) => date));
    const byDate = new Map<string, ListedEntry<UserContentListingEntry>[]>();
    for (const entry of entries) {
      if (!byDate.has(entry.date)) byDate.set(entry.date, []);
      byDate.get(entry.date)!.push(entry);
    }
    const order = this.sortingMode === 'dateAsc' ? 1 : -1;
    const allNew = !before.some(({ date }) => byDate.has(date));
    const dates = [...byDate.keys()].sort((a, b) => (a < b ? -order : order));
    return dates.map((date, position) => ({
      date,
      weekday: `DATE_WEEKDAY_${new Date(date).getUTCDay()}`,
      visible: open.has(date) || (allNew && position === 0),
      entries: byDate.get(date)!,
    }));
  }

  toggleDate(date: string): void {
    this.list.update((groups) =>
      groups.map((group) => (group.date === date ? { ...group, visible: !group.visible } : group)),
    );
  }

  /** Of the kinds of text that the filter shows when the user taps. */
  async deleteDate(date: string): Promise<void> {
    const categories = this.chosenCategories();
    const sure = await this.dialogs.confirmDelete(this.texts.get(listFacts[this.kind].confirmDeleteDate!));
    if (sure) await this.deleted(() => this.days.deleteDate(categories, date));
  }
}
