import { Component, inject } from '@angular/core';
import { CategoryReadPage } from '../../../components/category/read/category-read-page';
import { ReadFrame } from '../../../components/category/read/read-frame';
import type { ReadUnit, Verse, VerseKey } from '../../../components/category/read/read-view';
import { BibleService } from '../../../content/bible/bible-service';
import { NotThere } from '../../../content/module-database';
import type { BibleContentParams } from '../../../services/content-address';
import type { BiblePickResult } from './modules/bible-pick';

/** One chapter of a Bible. */
@Component({
  selector: 'page-bible-read',
  imports: [ReadFrame],
  template: `<read-frame [page]="this" />`,
})
export class BibleReadPage extends CategoryReadPage<BibleContentParams> {
  readonly icon = 'nav-bible';
  private readonly bibleService = inject(BibleService);

  constructor() {
    super('bible', inject(BibleService), {
      lineEnd: '\r\n',
      copied: 'READ_VERSES_COPIED',
      additions: ({ bible }) => (bible.translation ? this.moduleTitle() : []),
      additionsInBrackets: true,
      linkKeys: () => this.linkKeys(),
    });
  }

  async load(moduleId: number, place: BibleContentParams): Promise<ReadUnit<BibleContentParams>> {
    const module = await this.bibleService.getModule(moduleId);
    const [books, texts, superscripts, previous, next] = await Promise.all([
      module.getBooks(),
      module.getVerses(place),
      module.getVersesSuperscripts(place),
      module.getPreviousChapter(place),
      module.getNextChapter(place),
    ]);
    const { bookNumber, chapterNumber } = place;
    const bookTitle = books.find((book) => book.number === bookNumber)?.title;
    if (bookTitle === undefined || !texts.size)
      throw new NotThere(`Module ${moduleId} has no ${bookNumber}:${chapterNumber}`);
    const verse = ([number, text]: [number, string]): [VerseKey, Verse] => [
      number,
      { html: `<p><pn>${number}</pn> ${text}</p>`, superscript: superscripts.get(number) },
    ];
    return {
      moduleId,
      params: { bookNumber, bookTitle, chapterNumber },
      title: `${bookTitle} ${chapterNumber}`,
      verses: new Map(Array.from(texts, verse)),
      previous: previous || undefined,
      next: next || undefined,
    };
  }

  override async openModulesList(): Promise<void> {
    const unit = this.unit();
    if (!unit) return;
    const { moduleId } = unit;
    const { bookNumber, chapterNumber } = unit.params;
    const choice = await this.dialogs.open<BiblePickResult>('bible-read-modules', {
      moduleId,
      bookNumber,
      chapterNumber,
    });
    if (!choice) return;
    if ('moduleId' in choice) return this.changeModule(choice.moduleId);
    const place = { bookNumber: choice.book, bookTitle: choice.title, chapterNumber: choice.chapter };
    await this.switchContent(moduleId, place, {
      arrival: choice.verse === undefined ? 'start' : { verse: choice.verse },
    });
  }

  override goToParallelsPage(): void {
    void this.screen.push('bible-read-parallels', this.selectedVerse());
  }

  /** The same chapter in another translation, which may number its books otherwise. */
  private async changeModule(moduleId: number): Promise<void> {
    const { params, moduleId: open } = this.unit()!;
    try {
      const bookNumber = await (await this.bibleService.getModule(open)).getUniversalBookNumber(params.bookNumber);
      const module = await this.bibleService.getModule(moduleId);
      const place = await module.getChapterTranslation({ bookNumber, chapterNumber: params.chapterNumber });
      await this.switchContent(moduleId, place, { arrival: 'stay' });
      if (this.unit()!.moduleId === moduleId) this.keepForHome(moduleId);
    } catch (e) {
      await this.opening.showFailure(e);
    }
  }

  /** Who chooses a translation here finds it on the Bible's home too, also when that screen is yet to be made. */
  private keepForHome(moduleId: number): void {
    const [home] = this.screen.stack.screens();
    if (home.page === 'bible-home') home.save({ moduleId });
    this.bibleService.changeLocalModule.next(moduleId);
  }

  private async moduleTitle(): Promise<string[]> {
    const { moduleId } = this.unit()!;
    const modules = await this.bibleService.getModules();
    return modules.filter(({ id }) => id === moduleId).map(({ title }) => title);
  }

  /** Quotations name the book by its universal number, so that they can be found in every translation. */
  private async linkKeys(): Promise<number[]> {
    const { moduleId, params } = this.unit()!;
    const module = await this.bibleService.getModule(moduleId);
    return [await module.getUniversalBookNumber(params.bookNumber), params.chapterNumber];
  }
}
