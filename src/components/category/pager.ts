import { signal } from '@angular/core';

/** What a step from page to page scrolls: the screen's content area. */
export interface ScrollArea {
  scrollToTop(): unknown;
  scrollToBottom(): unknown;
}

interface PageOf<Shown> {
  visibleEntries: readonly Shown[];
  entriesStart: number;
  entriesEnd: number;
  entriesCount: number;
}

const nothing: PageOf<never> = { visibleEntries: [], entriesStart: 0, entriesEnd: 0, entriesCount: 0 };

/** Shows a long list that a screen holds in pages. Positions are counted from 1; all are 0 when the list is empty. */
export class Pager<Entry, Shown = Entry> {
  /** The whole list, in its order. `goToPage` shows a new one. */
  entries: readonly Entry[] = [];
  private maxEntriesPerPage = 200;
  private readonly page = signal<PageOf<Shown>>(nothing);
  private content?: ScrollArea;
  private listener?: (direction: 1 | -1) => void;
  private middleware?: (entry: Entry, position: number) => Shown;

  get visibleEntries(): readonly Shown[] {
    return this.page().visibleEntries;
  }
  get entriesStart(): number {
    return this.page().entriesStart;
  }
  get entriesEnd(): number {
    return this.page().entriesEnd;
  }
  get entriesCount(): number {
    return this.page().entriesCount;
  }
  get showPrevious(): boolean {
    return this.entriesStart > 1;
  }
  get showNext(): boolean {
    return this.entriesEnd < this.entriesCount;
  }

  setContentElement(content: ScrollArea): void {
    this.content = content;
  }

  /** Called after every change of the page. */
  addListener(listener: (direction: 1 | -1) => void): void {
    this.listener = listener;
  }

  /** Makes what is shown of an entry; its position in the whole list is counted from 0. */
  addMiddleware(middleware: (entry: Entry, position: number) => Shown): void {
    this.middleware = middleware;
  }

  /** From the next change of the page on. */
  setMaxEntriesPerPage(size: number): void {
    this.maxEntriesPerPage = size;
  }

  /** The page that begins with the given entry, or the last one when the list has become shorter. */
  goToPage(direction: 1 | -1, start: number): void {
    const { length } = this.entries;
    const size = this.maxEntriesPerPage;
    const lastPage = Math.floor(Math.max(length - 1, 0) / size) * size + 1;
    const first = Math.max(start <= length ? start : lastPage, 1);
    const shown = this.entries.slice(first - 1, first - 1 + size);
    const { middleware } = this;
    this.page.set({
      visibleEntries: middleware ? shown.map((entry, i) => middleware(entry, first - 1 + i)) : (shown as never),
      entriesStart: length && first,
      entriesEnd: length && first - 1 + shown.length,
      entriesCount: length,
    });
    this.listener?.(direction);
  }

  goToPreviousPage(): void {
    this.goToPage(-1, this.entriesStart - this.maxEntriesPerPage);
    this.scroll((content) => content.scrollToBottom());
  }

  goToNextPage(): void {
    this.goToPage(1, this.entriesStart + this.maxEntriesPerPage);
    this.scroll((content) => content.scrollToTop());
  }

  resetDisplay(): void {
    this.page.set(nothing);
  }

  /** After the new page was drawn. */
  private scroll(step: (content: ScrollArea) => unknown): void {
    setTimeout(() => this.content && step(this.content));
  }
}
