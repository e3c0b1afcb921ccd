import { Component, inject } from '@angular/core';
import { CategoryFulltextPage } from '../../../components/category/results/category-fulltext-page';
import type { Chip } from '../../../components/category/results/hit-filters';
import { ResultsFrame } from '../../../components/category/results/results-frame';
import type { BibleSearchResult } from '../../../content/bible/bible-module';
import { BibleService } from '../../../content/bible/bible-service';
import type { SearchFlags } from '../../../services/search-text';
import { newTestament, oldTestament } from '../book-ranges';

/** The verses of a Bible that a search has found. */
@Component({
  selector: 'page-bible-fulltext',
  imports: [ResultsFrame],
  template: `<results-frame [page]="this" />`,
})
export class BibleSearchPage extends CategoryFulltextPage<BibleSearchResult> {
  private readonly bibleService = inject(BibleService);
  /** By the module's own numbers of its books. */
  private testaments = new Map<number, 'old' | 'new'>();

  constructor() {
    super(inject(BibleService), {
      filters: [
        {
          name: 'books',
          allKey: 'ADVANCED_BOOK_RANGE_ALL',
          chips: (hits) => this.chips(hits),
          valuesOf: ({ bookNumber }) => [`${bookNumber}`, this.testaments.get(bookNumber) ?? ''],
        },
      ],
    });
  }

  protected override async search(flags: SearchFlags, text: string): Promise<BibleSearchResult[]> {
    const module = await this.bibleService.getModule(this.activeModuleId);
    const [books, old, young] = await Promise.all([
      this.screen.params['universal'] ? module.getBookRange(this.books as number[]) : (this.books as number[]),
      module.getBookRange(oldTestament),
      module.getBookRange(newTestament),
    ]);
    this.testaments = new Map([...young.map((book) => [book, 'new'] as const), ...old.map((book) => [book, 'old'] as const)]); // prettier-ignore
    return (await module.searchFulltext(flags, text, books)).results;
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
