/*
 * Shows a card when UpdatesService reports a newer version of the app or the first launch after an
 * update. After an update its button leads to the changelog, otherwise to the new version. Where
 * the app updates itself both ways end in 'settings-about'; elsewhere a page opens in the system
 * browser. Looking for a version is started here when the network comes online, but not in the
 * browser, and the card learns the outcome through updateAvailable$.
 */
import { Component, inject, signal } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { filter } from 'rxjs';
import { TextPipe } from '../../../components/text.pipe';
import { SystemBrowser } from '../../../platform/device';
import { Network } from '../../../platform/network';
import { Runtime } from '../../../platform/runtime';
import { BackendService } from '../../../services/backend';
import { BrowserService } from '../../../services/browser';
import { LoggerService } from '../../../services/logger';
import { I18nService } from '../../../services/translations';
import { UpdatesService } from '../../../services/updates';
import { SettingsOpening } from '../open-settings';

/** Tells of a newer version of the app, and of one that has just been installed. */
@Component({
  selector: 'home-app-update',
  imports: [TextPipe],
  template: `
    @if (availableAppUpdate() || firstLaunchAfterUpdate()) {
      <section class="card">
        <header>
          <h2>{{ 'HOME_APPLICATION_UPDATE' | text }}</h2>
        </header>
        <div class="body">
          @if (availableAppUpdate()) {
            <p>{{ 'HOME_APPLICATION_UPDATE_AVAILABLE' | text }}</p>
          }
          @if (firstLaunchAfterUpdate()) {
            <p>{{ 'HOME_FIRST_APPLICATION_LAUNCH_AFTER_UPDATE' | text }}</p>
            <button type="button" class="command main" (click)="goToAbout()">{{ 'HOME_VIEW_CHANGELOG' | text }}</button>
          } @else {
            <button type="button" class="command main" (click)="goToUpdates()">
              {{ 'HOME_GO_TO_UPDATES' | text }}
            </button>
          }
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
export class HomeAppUpdateComponent {
  private readonly updatesService = inject(UpdatesService);
  private readonly network = inject(Network);
  private readonly runtime = inject(Runtime);
  private readonly backendService = inject(BackendService);
  private readonly systemBrowser = inject(SystemBrowser);
  private readonly i18n = inject(I18nService);
  private readonly logger = inject(LoggerService);
  private readonly opening = inject(SettingsOpening);
  private readonly browser = inject(BrowserService).browser;
  /**
   * False until updateAvailable$ emits, so the card doesn't flash up before anything is known.
   */
  protected readonly availableAppUpdate = toSignal(this.updatesService.updateAvailable$, { initialValue: false });
  protected readonly firstLaunchAfterUpdate = signal(false);

  constructor() {
    // Asked once for each component; if the answer fails, the signal stays false and only the
    // notice of a newer version can show.
    this.updatesService.firstLaunchAfterUpdate().then(
      (first) => this.firstLaunchAfterUpdate.set(first),
      (e: unknown) => this.logger.error(e),
    );
    this.network.online$.pipe(filter(Boolean), takeUntilDestroyed()).subscribe(() => this.checkForAppUpdates());
  }

  checkForAppUpdates(): void {
    // One that is being fetched needs no further look.
    if (!this.browser && !this.updatesService.getUpdateStatus()) void this.updatesService.checkForUpdates();
  }

  protected async goToUpdates(): Promise<void> {
    // The download page is of no use to an app that fetches its own update.
    if (this.updatesService.updatesItself) return this.goToAbout();
    // The route follows the hash: with the active language 'en' the address ends in
    // '#/en/updates'.
    const downloads = `${this.backendService.readerURL()}#/${this.i18n.activeLanguage}/updates`;
    try {
      // On iOS the link is taken from metadata that has to be fetched first; on other platforms
      // the address built above is used and nothing is fetched. The check below lets that address
      // pass by equality, whatever its scheme, while a fetched link must begin with 'https:'. A
      // missing link or one with another scheme opens nothing.
      const invitation =
        this.runtime.setting === 'ios' ? (await this.updatesService.getIosUpdateMeta()).testFlightLink : downloads;
      // It comes from the network.
      if (invitation === downloads || invitation?.startsWith('https:')) this.systemBrowser.open(invitation);
    } catch (e) {
      // Reached when the iOS metadata can't be had; the tap then opens nothing.
      this.logger.error(e);
    }
  }

  protected goToAbout(): Promise<void> {
    return this.opening.open('settings-about');
  }
}
