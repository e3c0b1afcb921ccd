import { Directive, inject, type OnInit, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Dialogs } from '../../components/navigation/dialogs';
import { Screen } from '../../components/navigation/screen';
import type { BibleModuleDatabase } from '../../content/bible/bible-module';
import { BibleService } from '../../content/bible/bible-service';
import type { ContentUpdatedEvent } from '../../content/module-record';
import { LoggerService } from '../../services/logger';

/** A screen between the books and the text: it offers the chapters of a book, or the verses of a chapter. */
@Directive()
export abstract class BiblePicker implements OnInit {
  protected abstract read(module: BibleModuleDatabase): Promise<number[]>;

  protected readonly screen = inject(Screen);
  protected readonly bibleService = inject(BibleService);
  protected readonly logger = inject(LoggerService);
  protected readonly dialogs = inject(Dialogs);

  protected readonly activeModuleId: number = this.screen.params['moduleId'];
  protected readonly activeBookNumber: number = this.screen.params['bookNumber'];
  protected readonly activeBookTitle = signal<string>(this.screen.params['bookTitle']);
  /** What can be picked; absent until it was read. */
  protected readonly numbers = signal<readonly number[] | undefined>(undefined);
  protected readonly failed = signal(false);

  constructor() {
    this.bibleService.contentUpdated$.pipe(takeUntilDestroyed()).subscribe((notice) => void this.moduleChanged(notice));
  }

  async ngOnInit(): Promise<void> {
    await this.load();
  }

  /** Reads the numbers, also for another try after a failure. */
  protected async load(): Promise<void> {
    try {
      this.failed.set(false);
      this.numbers.set(await this.read(await this.bibleService.getModule(this.activeModuleId)));
    } catch (e) {
      this.logger.error(e);
      if (this.numbers()) await this.dialogs.failure();
      else this.failed.set(true);
    }
  }

  /** What the next screen needs to know of the book. */
  protected book() {
    return {
      moduleId: this.activeModuleId,
      bookNumber: this.activeBookNumber,
      bookTitle: this.activeBookTitle(),
    };
  }

  private async moduleChanged({ moduleId, type }: ContentUpdatedEvent): Promise<void> {
    // Without a list it concerns every module.
    if (moduleId && !moduleId.includes(this.activeModuleId)) return;
    if (type === 'delete') await this.screen.close(false);
    if (type !== 'update') return;
    await this.load();
    try {
      const module = await this.bibleService.getModule(this.activeModuleId);
      this.activeBookTitle.set((await module.getReadContentParams({ bookNumber: this.activeBookNumber })).bookTitle);
    } catch (e) {
      this.logger.error(e);
    }
  }
}
