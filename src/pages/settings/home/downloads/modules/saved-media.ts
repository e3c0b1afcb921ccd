/*
 * Keeps a list of recordings in step with the service: it loads when the page is entered and again
 * when a notice concerns what is shown. A page that extends it supplies list() and shown();
 * afterNotice turns a notice into a reload, a closing or nothing. Lists end up in items and errors
 * of loading in failed, while download() and delete() run the work they are given and report what
 * goes wrong.
 */
import { Directive, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { asyncScheduler, merge, Subject, throttleTime } from 'rxjs';
import { injectCategoryService } from '../../../../../components/category/category-services';
import { Dialogs } from '../../../../../components/navigation/dialogs';
import { Screen } from '../../../../../components/navigation/screen';
import { networkStatus } from '../../../../../components/online';
import { Texts } from '../../../../../components/text.pipe';
import type { MediaListItem } from '../../../../../content/module-record';
import type { Progress } from '../../../../../content/progress';
import type { CategoryKey } from '../../../../../services/content-address';
import { LoggerService } from '../../../../../services/logger';
import { afterNotice, type ShownMedia } from './after-notice';

/** Milliseconds. While a whole module is saved, each of its recordings is told of. */
const betweenReloads = 300;

/** What the pages of saved recordings have in common: a list that follows every change, downloads and deletions. */
@Directive()
export abstract class SavedMedia {
  protected readonly screen = inject(Screen);
  /**
   * Needs screen above it and is needed by the service below: the fields are set in this order.
   */
  protected readonly category = this.screen.params['category'] as CategoryKey;
  protected readonly contentCategoryService = injectCategoryService(this.category);
  protected readonly online = networkStatus();
  /** Absent until it has arrived for the first time. */
  protected readonly items = signal<MediaListItem[] | undefined>(undefined);
  protected readonly failed = signal<unknown>(false);
  private readonly dialogs = inject(Dialogs);
  private readonly texts = inject(Texts);
  private readonly logger = inject(LoggerService);
  /**
   * The number of the latest load, by which an overtaken one is recognised.
   */
  private loads = 0;

  constructor() {
    const { contentUpdated$, contentMediaUpdated$ } = this.contentCategoryService;
    const reload$ = new Subject<void>();
    // The first notice reloads at once, later ones within the interval are gathered into one
    // reload at its end. Notices at 0, 100 and 200 ms thus load at 0 and 300, and the last change
    // isn't missed.
    reload$
      .pipe(throttleTime(betweenReloads, asyncScheduler, { leading: true, trailing: true }), takeUntilDestroyed())
      .subscribe(() => void this.load());
    merge(contentUpdated$, contentMediaUpdated$)
      .pipe(takeUntilDestroyed())
      .subscribe((notice) => {
        const next = afterNotice(this.category, notice, this.shown());
        if (next === 'close') void this.screen.close(false);
        if (next === 'reload') reload$.next();
      });
  }

  protected abstract shown(): ShownMedia;
  protected abstract list(): Promise<MediaListItem[]>;

  /**
   * Ionic calls this on returning to the page too, so changes made on a page further on are seen.
   */
  ionViewWillEnter(): void {
    void this.load();
  }

  protected async load(): Promise<void> {
    // Answers may arrive out of order. If load 1 finishes after load 2 has begun, 1 no longer
    // equals loads and its result is dropped, be it a list or an error.
    const load = ++this.loads;
    this.failed.set(false);
    try {
      const items = await this.list();
      if (load === this.loads) this.items.set(items);
    } catch (e) {
      this.logger.error(e);
      if (load === this.loads) this.failed.set(e);
    }
  }

  protected async download(work: (progress: Progress) => Promise<void>): Promise<void> {
    const text = this.texts.get('SETTINGS_DOWNLOADS_DOWNLOADING');
    try {
      // The work gets a function that puts its percentage behind the text, so 40 is shown as the
      // text followed by 40%.
      await this.dialogs.during(`${text} 0%`, (report) => work((percent) => report(`${text} ${percent}%`)));
    } catch (e) {
      this.logger.error(e);
      const advice = this.online() ? 'RETRY_OR_CONTACT' : 'CHECK_INTERNET';
      const failed = this.texts.get('SETTINGS_DOWNLOADS_MODULES_DOWNLOAD_FAILED').trimEnd();
      await this.dialogs.notice(`${failed} ${this.texts.get(`SETTINGS_CONTENT_MODULES_${advice}`)}`);
    }
  }

  /** Asks nobody: a recording can be had again. */
  protected async delete(work: () => Promise<void>): Promise<void> {
    // The items aren't touched here; the row changes when a notice from the service leads to a
    // reload.
    await work().catch((e: unknown) => {
      this.logger.error(e);
      return this.dialogs.failure(e);
    });
  }
}
