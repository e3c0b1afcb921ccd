/*
 * Compares the installed modules of every category with those offered online, shows how many are
 * outdated in each, and updates them all on request. Both the card and the update get their list
 * from outdated(). Checks start when the network is reported online and after an update; calls
 * that overlap share one promise. In the browser nothing is checked or shown.
 */
import { Component, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { injectCategoryServices } from '../../../components/category/category-services';
import { Dialogs } from '../../../components/navigation/dialogs';
import { TextPipe, Texts } from '../../../components/text.pipe';
import type { ModuleRecord } from '../../../content/module-record';
import { Network } from '../../../platform/network';
import { BrowserService } from '../../../services/browser';
import { categoryKeys, type CategoryKey } from '../../../services/content-address';
import { LoggerService } from '../../../services/logger';

/**
 * The outdated modules of one category; categories without any get no entry, so the list never
 * holds an empty one.
 */
interface Outdated {
  category: CategoryKey;
  /** Each with its newer version. */
  modules: ModuleRecord[];
}

/** Tells which installed modules have a newer version, and brings them all in. */
@Component({
  selector: 'home-content-updates',
  imports: [TextPipe],
  template: `
    @if (!browser && availableUpdates().length) {
      <section class="card">
        <header>
          <h2>{{ 'HOME_CONTENT_UPDATES' | text }}</h2>
        </header>
        <ul class="entries">
          @for (update of availableUpdates(); track update.category) {
            <li class="entry">
              <span class="title">{{ 'SECTION_' + update.category.toUpperCase() | text }}</span>
              <span class="badge">{{ update.modules.length }}</span>
            </li>
          }
        </ul>
        <div class="body first">
          <button type="button" class="command main" (click)="updateAll()">{{ 'HOME_UPDATE_ALL' | text }}</button>
        </div>
      </section>
    }
  `,
  styles: `
    .command {
      width: 100%;
    }
  `,
})
export class HomeContentUpdatesComponent {
  private readonly services = injectCategoryServices();
  private readonly network = inject(Network);
  private readonly dialogs = inject(Dialogs);
  private readonly texts = inject(Texts);
  private readonly logger = inject(LoggerService);
  protected readonly browser = inject(BrowserService).browser;
  protected readonly availableUpdates = signal<readonly Outdated[]>([]);
  /**
   * The check in progress, undefined when none runs.
   */
  private checking?: Promise<void>;

  constructor() {
    this.network.online$.pipe(takeUntilDestroyed()).subscribe((online) => {
      if (online) void this.checkForContentUpdates();
    });
  }

  /** A check that runs already serves everyone who asks. */
  checkForContentUpdates(): Promise<void> {
    if (this.browser || !this.network.online) return Promise.resolve();
    // Only the first caller starts a check; the others get its promise. The error is caught before
    // the promise is handed out, so callers may leave it unawaited, and clearing the field at the
    // end lets the next call look again. After a failure the earlier list stays on the card.
    this.checking ??= this.outdated()
      .then((updates) => this.availableUpdates.set(updates))
      .catch((e: unknown) => this.logger.error(e))
      .finally(() => (this.checking = undefined));
    return this.checking;
  }

  private async outdated(): Promise<Outdated[]> {
    const found: Outdated[] = [];
    for (const category of categoryKeys) {
      // Keyed by id, so each online module finds its installed counterpart directly.
      const installed = new Map((await this.services[category].getModules()).map((module) => [module.id, module]));
      // Spares the online request for a category in which nothing is installed.
      if (!installed.size) continue;
      const modules = (await this.services[category].getOnlineModules()).flatMap((online) => {
        const module = installed.get(online.id);
        // Kept only if the installed record is older than the online one; equal dates and modules
        // that aren't installed drop out. The result is a copy of the installed record with the
        // online one under 'new', which is the form that updateModule is given.
        return module && module.lastmodified < online.lastmodified ? [{ ...module, new: online }] : [];
      });
      if (modules.length) found.push({ category, modules });
    }
    return found;
  }

  protected async updateAll(): Promise<void> {
    const updating = this.texts.get('HOME_UPDATING');
    try {
      await this.dialogs.during(`${updating} 0%`, async (report) => {
        // Looks again instead of using the list on the card, which may have aged since the last
        // check. The groups are flattened so that progress can be counted over all modules.
        const updates = (await this.outdated()).flatMap(({ category, modules }) =>
          modules.map((module) => ({ category, module })),
        );
        for (const [done, { category, module }] of updates.entries()) {
          // One module after another, each taking an equal share of the progress. With 4 updates,
          // the second (done = 1) at 50 percent gives (1 + 0.5) / 4 = 37.5, shown as 38%.
          await this.services[category].updateModule(module, (percent) =>
            report(`${updating} ${Math.round(((done + Number(percent) / 100) / updates.length) * 100)}%`),
          );
        }
      });
    } catch (e) {
      // A failure ends the loop: modules before it are already updated, later ones aren't tried.
      this.logger.error(e);
      const advice = this.network.online ? 'RETRY_OR_CONTACT' : 'CHECK_INTERNET';
      const texts = ['UPDATE_FAILED', advice].map((key) => this.texts.get(`SETTINGS_CONTENT_MODULES_${key}`));
      await this.dialogs.notice(texts.join(''));
    }
    // Runs after a failure too, so the card is counted anew even when only some modules came
    // through.
    await this.checkForContentUpdates();
  }
}
