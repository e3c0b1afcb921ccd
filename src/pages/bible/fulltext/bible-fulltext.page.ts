import { Component, inject } from '@angular/core';
import { CategoryFulltextPage } from '../../../components/category/results/category-fulltext-page';
import type { Chip } from '../../../components/category/results/hit-filters';
import { ResultsFrame } from '../../../components/category/results/results-frame';
import type { BibleBook, BibleSearchResult } from '../../../content/bible/bible-module';
import { BibleService } from '../../../content/bible/bible-service';
import type { SearchFlags } from '../../../services/search-text';
import { testamentOf } from '../bible-books';

/** The verses of a Bible that a search has found. */
@Component({
  selector: 'page-bible-fulltext',
  imports: [ResultsFrame],
  template: `<results-frame [page]="this" />`,
})
export class BibleSearchPage extends CategoryFulltextPage<BibleSearchResult> {
  private books = new Map<number, BibleBook>();

  constructor() {
    super(inject(BibleService), {
      filters: [
        {
          name: 'books',
          allKey: 'ADVANCED_BOOK_RANGE_ALL',
          chips: (hits) => this.chips(hits),
          valuesOf: ({ bookNumber }) => [`${bookNumber}`, this.testament(bookNumber)],
        },
      ],
    });
  }

  protected override async search(flags: SearchFlags, text: string): Promise<BibleSearchResult[]> {
    const module = await (this.categoryService as BibleService).getModule(this.activeModuleId);
    const [books, hits] = await Promise.all([module.getBooks(), super.search(flags, text)]);
    this.books = new Map(books.map((book) => [book.number, book]));
    return hits;
  }

  private testament(bookNumber: number): string {
    const book = this.books.get(bookNumber);
    return book ? testamentOf(book) : '';
  }

  private chips(hits: readonly BibleSearchResult[]): Chip[] {
    const titles = new Map(hits.map(({ bookNumber, bookTitle }) => [bookNumber, bookTitle]));
    return [
      { value: 'old', label: this.texts.get('BIBLE_READ_MODULES_OT'), alone: true },
      { value: 'new', label: this.texts.get('BIBLE_READ_MODULES_NT'), alone: true },
      ...[...titles].sort(([a], [b]) => a - b).map(([number, label]) => ({ value: `${number}`, label })),
    ];
  }
}
