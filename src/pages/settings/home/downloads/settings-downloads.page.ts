/*
 * Gathers what the page needs to offer saved recordings or the apps. The categories come from the
 * switches for content sections and the icons of the tabs; in the browser the changelog is read as
 * well and kept in meta, from which changelog() makes the release notes. The remaining methods
 * build addresses from the backend's base URLs, or lead on to the modules of a category and to the
 * dialog for the beta.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, inject, signal, type OnInit } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { BackButton } from '../../../../components/back-button';
import { Dialogs } from '../../../../components/navigation/dialogs';
import { Screen } from '../../../../components/navigation/screen';
import { SafeHtmlPipe } from '../../../../components/safe-html.pipe';
import { TextPipe } from '../../../../components/text.pipe';
import { BackendService } from '../../../../services/backend';
import { BrowserService } from '../../../../services/browser';
import { readChangelog, releaseNotes, type UpdateMeta } from '../../../../services/changelog';
import type { CategoryKey } from '../../../../services/content-address';
import { LoggerService } from '../../../../services/logger';
import { SettingsService } from '../../../../services/settings';
import { tabs } from '../../../../services/tabs';
import { I18nService } from '../../../../services/translations';
import { desktopApps, testFlight } from './desktop-apps';

/**
 * The order here is the order in which the categories are listed.
 */
const recorded = ['message', 'kor', 'songs', 'poems'] as const;

/** In the apps the way to saved recordings, in the web edition the way to the apps. */
@Component({
  selector: 'page-settings-downloads',
  imports: [BackButton, IonContent, IonHeader, IonIcon, IonTitle, IonToolbar, NgTemplateOutlet, SafeHtmlPipe, TextPipe],
  host: { class: 'ion-page' },
  templateUrl: './settings-downloads.page.html',
  styles: `
    .label {
      margin: 12px 16px 0;
    }
    a.command {
      flex: none;
      text-decoration: none;
    }
    .body:has(+ .entries) {
      padding-bottom: 0;
    }
    .changelog {
      line-height: 1.5;
    }
    .value {
      color: var(--faint);
    }
  `,
})
export class SettingsDownloadsPage implements OnInit {
  private readonly screen = inject(Screen);
  private readonly dialogs = inject(Dialogs);
  private readonly backend = inject(BackendService);
  private readonly logger = inject(LoggerService);
  private readonly i18n = inject(I18nService);
  private readonly contentSectionEnabled = inject(SettingsService).getConfigs().contentSectionEnabled;

  protected readonly web = inject(BrowserService).browser;
  /**
   * Worked out once, when the page is created. A key in recorded must have a tab, since its icon
   * is read without a check.
   */
  protected readonly categories = recorded
    .filter((key) => this.contentSectionEnabled[key])
    .map((key) => ({ key, icon: tabs.find((tab) => tab.key === key)!.icon }));
  /** The phones for which a link has led here; else all apps are offered. */
  protected readonly mobileUpdates = this.screen.params['mobileUpdates'] as 'android' | 'ios' | undefined;
  protected readonly desktopApps = desktopApps;
  protected readonly testFlight = testFlight;
  /**
   * Stays undefined in the apps, and in the browser until the changelog has been read or if that
   * fails.
   */
  protected readonly meta = signal<UpdateMeta | undefined>(undefined);

  async ngOnInit(): Promise<void> {
    if (!this.web) return;
    // A failure is logged and ends here, so ngOnInit doesn't reject.
    await readChangelog().then(
      (meta) => this.meta.set(meta),
      (e: unknown) => this.logger.error(e),
    );
  }

  protected changelog(meta: UpdateMeta): string {
    return releaseNotes(meta, this.i18n.activeLanguage);
  }

  /**
   * Nothing is put between the two parts, so one of them has to bring the slash.
   */
  protected download(name: string): string {
    return this.backend.downloadsURL() + name;
  }

  protected installInstructions(): string {
    // The language in use picks the page: with de, the base URL is followed by
    // de/appimagelauncher-install-instructions.
    return `${this.backend.knowledgeBaseURL()}${this.i18n.activeLanguage}/appimagelauncher-install-instructions`;
  }

  /**
   * The next screen finds its service by this parameter, which SavedMedia reads while it is being
   * created.
   */
  protected goToModules(category: CategoryKey): void {
    void this.screen.push('settings-downloads-modules', { category });
  }

  protected requestMobileBeta(): void {
    void this.dialogs.open('settings-downloads-beta');
  }
}
