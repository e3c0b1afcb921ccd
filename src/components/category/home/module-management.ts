import { computed, inject, signal, type Signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { debounceTime } from 'rxjs';
import type { CategoryService } from '../../../content/category-service';
import type { ContentUpdatedEvent, ModuleRecord } from '../../../content/module-record';
import type { Progress } from '../../../content/progress';
import { Network } from '../../../platform/network';
import { BrowserService } from '../../../services/browser';
import { LoggerService } from '../../../services/logger';
import { AnnotationsService } from '../../../usercontent/annotations';
import { BookmarksService } from '../../../usercontent/bookmarks';
import { HighlightsService } from '../../../usercontent/highlights';
import { HistoryService } from '../../../usercontent/history';
import { StatisticsService } from '../../../usercontent/read-marks';
import { ReadService } from '../../../usercontent/reading-list';
import { Dialogs } from '../../navigation/dialogs';
import { Texts } from '../../text.pipe';
import { moduleOffer } from './module-offer';

/** What the management asks of the home page that it belongs to. */
export interface ModulesView {
  readonly activeModuleId: Signal<number | undefined>;
  readonly modules: Signal<readonly ModuleRecord[]>;
  /** Reads the installed modules again; with `reload` also the listing of the active one. */
  getLocalModules(reload?: boolean): Promise<void>;
}

/** Milliseconds without a further notice after which a series of changes made elsewhere counts as ended. */
const seriesEnd = 1000;

/** Gets, updates and deletes the modules of a category. The web edition has nothing to manage. */
export class ModuleManagement {
  private readonly dialogs = inject(Dialogs);
  private readonly texts = inject(Texts);
  private readonly logger = inject(LoggerService);
  private readonly network = inject(Network);
  private readonly web = inject(BrowserService).browser;
  private readonly userMaterial = [
    inject(AnnotationsService),
    inject(BookmarksService),
    inject(HighlightsService),
    inject(ReadService),
    inject(HistoryService),
    inject(StatisticsService),
  ];

  /** Absent until it was read for the first time. */
  private readonly onlineModules = signal<readonly ModuleRecord[] | undefined>(undefined);
  private readonly offer = computed(() => moduleOffer(this.view.modules(), this.onlineModules() ?? []));
  readonly localModules = computed(() => this.offer().localModules);
  readonly availableModules = computed(() => this.offer().availableModules);
  readonly online = signal(true);
  /** The online list can't be had, although there is a network. */
  readonly failed = signal(false);
  readonly loading = computed(() => !this.onlineModules() && this.online() && !this.failed());

  private requests = 0;
  private busy = false;
  private notices: ContentUpdatedEvent[] = [];

  constructor(
    private readonly service: CategoryService,
    private readonly view: ModulesView,
  ) {
    service.contentUpdated$.pipe(takeUntilDestroyed()).subscribe((notice) => this.notices.push(notice));
    service.contentUpdated$
      .pipe(debounceTime(seriesEnd), takeUntilDestroyed())
      .subscribe(() => void this.contentChanged());
    this.network.online$.pipe(takeUntilDestroyed()).subscribe(() => void this.refreshOnlineModules());
  }

  async refreshOnlineModules(): Promise<void> {
    if (this.web) return;
    const request = ++this.requests;
    try {
      const modules = await this.service.getOnlineModules();
      if (request !== this.requests) return;
      this.onlineModules.set(modules.sort(this.service.sortOnlineModules));
      this.online.set(true);
      this.failed.set(false);
    } catch (e) {
      if (request !== this.requests) return;
      // Asked only now: without a network, a library on this machine still answers.
      this.online.set(this.network.online);
      this.failed.set(this.network.online);
      if (this.network.online) this.logger.error(e);
      else this.onlineModules.set([]);
    }
  }

  downloadModule(module: ModuleRecord): Promise<void> {
    return this.alone(() =>
      this.install('DOWNLOADING', 'DOWNLOAD_FAILED', (progress) => this.service.downloadModule(module, progress)),
    );
  }

  updateModule(module: ModuleRecord): Promise<void> {
    return this.alone(() =>
      this.install('UPDATING', 'UPDATE_FAILED', (progress) => this.service.updateModule(module, progress)),
    );
  }

  /** Gets what belongs to an installed module but comes apart from it. */
  downloadExtra(doing: string, work: (progress: Progress) => Promise<void>): Promise<void> {
    return this.alone(() =>
      this.install(doing, 'DOWNLOAD_FAILED', async (progress) => {
        await work(progress);
        await this.view.getLocalModules();
      }),
    );
  }

  deleteModule(module: ModuleRecord): Promise<void> {
    return this.alone(() => this.delete([module], () => this.service.deleteModule(module)));
  }

  deleteLocalModules(): Promise<void> {
    return this.alone(() => this.delete(this.view.modules(), () => this.service.deleteLocalModules()));
  }

  /** The second tap of a double one counts for nothing. */
  private async alone(work: () => Promise<void>): Promise<void> {
    if (this.busy) return;
    this.busy = true;
    await work().finally(() => (this.busy = false));
  }

  private async install(doing: string, failed: string, work: (progress: Progress) => Promise<void>): Promise<void> {
    const text = this.text(doing);
    try {
      await this.dialogs.during(`${text} 0%`, async (report) => {
        await work((percent) => report(`${text} ${percent}%`));
        await this.contentChanged();
      });
    } catch (e) {
      this.logger.error(e);
      const advice = this.network.online ? 'RETRY_OR_CONTACT' : 'CHECK_INTERNET';
      // The next try needn't wait until it has slid in.
      void this.dialogs.notice(this.text(failed) + this.text(advice));
    }
  }

  private async delete(modules: readonly ModuleRecord[], remove: () => Promise<void>): Promise<void> {
    const titles = modules.map(({ title }) => title).join(', ');
    const choice = await this.dialogs.ask<'keep' | 'delete'>(
      this.texts.get('GENERAL_CONFIRMATION'),
      `${this.text('WILL_BE_DELETED')} ${titles}\n\n${this.text('DELETE_PRIVATE_DATA')}`,
      [
        { text: this.texts.get('GENERAL_CANCEL'), role: 'cancel' },
        { text: this.texts.get('GENERAL_KEEP'), value: 'keep', role: 'safe' },
        { text: this.texts.get('GENERAL_DELETE'), value: 'delete', role: 'destructive' },
      ],
    );
    if (!choice) return;
    try {
      await remove();
      if (choice === 'delete') {
        for (const kind of this.userMaterial) await kind.deleteByCategoryModule(this.service.category, modules);
      }
    } catch (e) {
      this.logger.error(e);
      void this.dialogs.failure(e);
    }
    await this.contentChanged();
  }

  /** Brings the lists up to date: at once after the user's own action here, else when a series of changes has ended. */
  private async contentChanged(): Promise<void> {
    const notices = this.notices.splice(0);
    if (!notices.length) return;
    const active = this.view.activeModuleId();
    await this.view.getLocalModules(notices.some(({ moduleId }) => !moduleId || moduleId.includes(active!)));
  }

  private readonly text = (key: string) => this.texts.get(`SETTINGS_CONTENT_MODULES_${key}`);
}
