/*
 * Presents the app, and outside the browser also its version, its changelog and the steps of an
 * update. The `update` signal drives the update entry: the buttons set it at once to show that
 * work has begun, and the events of the updates service replace it with the real status.
 * `updateShown` narrows it by the network state for the template. The changelog takes its own
 * path: `ngOnInit` reads it once into `meta`, and the template renders it in the active language.
 */
import { Component, computed, inject, signal, type OnInit } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { map, merge, tap } from 'rxjs';
import { BackButton } from '../../../../components/back-button';
import { Dialogs } from '../../../../components/navigation/dialogs';
import { networkStatus } from '../../../../components/online';
import { Screen } from '../../../../components/navigation/screen';
import { TabSet } from '../../../../components/navigation/tab-set';
import { SafeHtmlPipe } from '../../../../components/safe-html.pipe';
import { TextPipe, Texts } from '../../../../components/text.pipe';
import { SystemBrowser } from '../../../../platform/device';
import { BackendService } from '../../../../services/backend';
import { BrowserService } from '../../../../services/browser';
import { readChangelog, releaseNotes, type UpdateMeta } from '../../../../services/changelog';
import { LoggerService } from '../../../../services/logger';
import { I18nService } from '../../../../services/translations';
import { UpdatesService } from '../../../../services/updates';

/** What the app is; in the apps also its version and what that has brought. */
@Component({
  selector: 'page-settings-about',
  imports: [BackButton, IonContent, IonHeader, IonTitle, IonToolbar, SafeHtmlPipe, TextPipe],
  host: { class: 'ion-page' },
  template: `
    <ion-header>
      <ion-toolbar>
        <back-button />
        <ion-title>{{ 'SETTINGS_ABOUT' | text }}</ion-title>
      </ion-toolbar>
    </ion-header>
    <ion-content class="ground">
      <div class="column">
        <section class="card">
          <div class="body first">
            <div class="logo">
              <img src="assets/img/app.svg" alt="" />
              <div>
                <h1>Solvane</h1>
                <h2>reader</h2>
              </div>
            </div>
            <p>{{ 'SETTINGS_ABOUT_TEXT_1' | text }}</p>
            <p>
              {{ 'SETTINGS_ABOUT_TEXT_2' | text }}
              <button type="button" class="link" (click)="goToHelp()">{{ 'SETTINGS_ABOUT_TEXT_HERE' | text }}</button>.
              {{ 'SETTINGS_ABOUT_TEXT_3' | text }}
              <button type="button" class="link" (click)="subscribe()">
                {{ 'SETTINGS_ABOUT_TEXT_SUBSCRIBE' | text }}
              </button>
              {{ 'SETTINGS_ABOUT_TEXT_4' | text }}
            </p>
          </div>
        </section>
        @if (!web) {
          <section class="card">
            <ul class="entries">
              <li class="entry">
                <span class="title">{{ 'SETTINGS_ABOUT_CURRENT_VERSION' | text }}</span>
                <span class="version">{{ meta()?.currentVersion }}</span>
              </li>
              @if (updatesItself) {
                <li class="entry">
                  @switch (updateShown()) {
                    @case ('checking') {
                      <span class="title" role="status">{{ 'SETTINGS_ABOUT_CHECKING' | text }}</span>
                    }
                    @case ('downloading') {
                      <span class="title" role="status">{{ 'SETTINGS_ABOUT_DOWNLOADING' | text }}</span>
                    }
                    @case ('available') {
                      <button type="button" class="command" (click)="downloadUpdate()">
                        {{ 'SETTINGS_ABOUT_DOWNLOAD_UPDATE' | text }}
                      </button>
                    }
                    @case ('downloaded') {
                      <button type="button" class="command main" (click)="installUpdate()">
                        {{ 'SETTINGS_ABOUT_INSTALL_UPDATE' | text }}
                      </button>
                    }
                    @case (null) {
                      <button type="button" class="command" (click)="checkForUpdates()">
                        {{ 'SETTINGS_ABOUT_CHECK_FOR_UPDATES' | text }}
                      </button>
                    }
                  }
                </li>
              }
              @if (android && online() && ['available', 'downloading', 'downloaded'].includes(update() ?? '')) {
                <li class="entry">
                  <span class="title">
                    {{ 'SETTINGS_ABOUT_UPDATE_MANUALLY_1' | text }}
                    <button type="button" class="link" (click)="goToUpdates()">
                      {{ 'SETTINGS_ABOUT_UPDATE_MANUALLY_2' | text }}</button>.
                  </span>
                </li>
              }
            </ul>
            @if (meta(); as meta) {
              <p class="label">{{ 'SETTINGS_ABOUT_CHANGELOG' | text }}</p>
              <div class="body first changelog" [innerHTML]="changelog(meta) | safeHtml"></div>
            }
          </section>
        }
      </div>
    </ion-content>
  `,
  styles: `
    .logo {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: 16px;
      margin-bottom: 16px;
    }
    img {
      width: 64px;
      height: 64px;
    }
    h1,
    h2 {
      margin: 0;
      font-size: 24px;
      font-weight: 600;
      line-height: 1.2;
    }
    h2 {
      font-size: 17px;
      font-weight: 400;
      color: var(--faint);
    }
    .label {
      margin: 12px 16px 0;
    }
    .changelog {
      line-height: 1.5;
    }
    .version {
      color: var(--faint);
    }
  `,
})
export class SettingsAboutPage implements OnInit {
  private readonly screen = inject(Screen);
  private readonly tabSet = inject(TabSet);
  private readonly i18n = inject(I18nService);
  private readonly logger = inject(LoggerService);
  private readonly dialogs = inject(Dialogs);
  /**
   * In the browser the whole card with version, updates and changelog is left out.
   */
  protected readonly web = inject(BrowserService).browser;
  private readonly updatesService = inject(UpdatesService);
  private readonly systemBrowser = inject(SystemBrowser);
  private readonly backendService = inject(BackendService);
  private readonly texts = inject(Texts);
  protected readonly online = networkStatus();
  protected readonly android = inject(BrowserService).android;
  /**
   * Where this is false, the entry with the update buttons isn't shown, though the version and the
   * changelog are.
   */
  protected readonly updatesItself = this.updatesService.updatesItself;
  /**
   * Starts from the service's present status, so a page opened during a download shows that
   * download. Offline, `available` becomes undefined in `updateShown`, which matches no case of
   * the template and leaves no button; `downloaded` still offers to install. Null is a case of its
   * own and offers the check.
   */
  protected readonly update = signal(this.updatesService.getUpdateStatus());
  /** Without a network only what is here already can go on. */
  protected readonly updateShown = computed(() =>
    this.online() || this.update() === 'downloaded' ? this.update() : undefined,
  );
  /**
   * Undefined until the changelog has been read; until then the version stays blank and the
   * changelog is left out.
   */
  protected readonly meta = signal<UpdateMeta | undefined>(undefined);

  constructor() {
    // Subscribed in the constructor because `takeUntilDestroyed` without an argument needs an
    // injection context. It ends the subscription together with the page.
    const { updateAvailable$, updateDownloaded$, updateError$ } = this.updatesService;
    // Each event becomes the end of a text key, so an available update is announced with
    // `SETTINGS_ABOUT_UPDATE_AVAILABLE`. Errors arrive as ordinary values of `updateError$`, so
    // one of them doesn't end the merged stream.
    merge(
      updateAvailable$.pipe(map((available) => (available ? 'UPDATE_AVAILABLE' : 'UPDATE_UNAVAILABLE'))),
      updateDownloaded$.pipe(map(() => 'UPDATE_DOWNLOADED')),
      updateError$.pipe(
        tap((e) => this.logger.error(e)),
        map(() => 'UPDATE_ERROR'),
      ),
    )
      .pipe(takeUntilDestroyed())
      .subscribe((news) => {
        // The status is asked from the service and not derived from the event, and it takes the
        // place of the `checking` or `downloading` that a button has set.
        this.update.set(this.updatesService.getUpdateStatus());
        // The status is kept up to date in the background too, but the notice appears only while
        // this page is in front.
        if (this.tabSet.front() === this.screen) {
          void this.dialogs.notice(this.texts.get(`SETTINGS_ABOUT_${news}`), 2000);
        }
      });
  }

  async ngOnInit(): Promise<void> {
    // Nothing read here would be shown in the browser.
    if (this.web) return;
    // A changelog that can't be read is only logged; the page goes on without it, and the update
    // buttons don't depend on it.
    await readChangelog().then(
      (meta) => this.meta.set(meta),
      (e: unknown) => this.logger.error(e),
    );
  }

  /**
   * Called from the template, so the notes follow the language that is active when it is rendered.
   */
  protected changelog(meta: UpdateMeta): string {
    return releaseNotes(meta, this.i18n.activeLanguage);
  }

  protected checkForUpdates(): void {
    // Set before the call, so that the button gives way to the progress text at once and can't be
    // pressed twice. The result isn't awaited here; it comes through the events that the
    // constructor listens to.
    this.update.set('checking');
    void this.updatesService.checkForUpdates();
  }

  protected downloadUpdate(): void {
    // Works like the check: the event for a finished download or an error brings the next status.
    this.update.set('downloading');
    void this.updatesService.downloadUpdate();
  }

  /**
   * Sets no status of its own, so the button stays as it is while the service works.
   */
  protected installUpdate(): void {
    void this.updatesService.installUpdate();
  }

  /**
   * The manual way to an update, which the template offers only on Android, online, and when an
   * update is available, downloading or downloaded. With the language `en` the address ends in
   * `#/en/updates`.
   */
  protected goToUpdates(): void {
    this.systemBrowser.open(`${this.backendService.readerURL()}#/${this.i18n.activeLanguage}/updates`);
  }

  /**
   * Opens as a dialog over this page, whereas the help is a screen of its own, pushed on top with
   * a way back.
   */
  protected subscribe(): void {
    void this.dialogs.open('home-subscribe');
  }

  protected goToHelp(): void {
    void this.screen.push('settings-help');
  }
}
