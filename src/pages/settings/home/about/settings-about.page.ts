import { Component, inject, signal, type OnInit } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { BackButton } from '../../../../components/back-button';
import { Dialogs } from '../../../../components/navigation/dialogs';
import { PAGES, type PageName } from '../../../../components/navigation/pages';
import { Screen } from '../../../../components/navigation/screen';
import { SafeHtmlPipe } from '../../../../components/safe-html.pipe';
import { TextPipe } from '../../../../components/text.pipe';
import { BrowserService } from '../../../../services/browser';
import { readChangelog, releaseNotes, type UpdateMeta } from '../../../../services/changelog';
import { LoggerService } from '../../../../services/logger';
import { I18nService } from '../../../../services/translations';

const newsletter = 'home-subscribe' as PageName;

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
              @if (canSubscribe) {
                {{ 'SETTINGS_ABOUT_TEXT_3' | text }}
                <button type="button" class="link" (click)="subscribe()">
                  {{ 'SETTINGS_ABOUT_TEXT_SUBSCRIBE' | text }}
                </button>
                {{ 'SETTINGS_ABOUT_TEXT_4' | text }}
              }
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
  private readonly i18n = inject(I18nService);
  private readonly logger = inject(LoggerService);
  private readonly dialogs = inject(Dialogs);
  /** The newsletter's dialog belongs to the home dashboard. */
  protected readonly canSubscribe = newsletter in inject(PAGES);
  protected readonly web = inject(BrowserService).browser;
  protected readonly meta = signal<UpdateMeta | undefined>(undefined);

  async ngOnInit(): Promise<void> {
    if (this.web) return;
    await readChangelog().then(
      (meta) => this.meta.set(meta),
      (e: unknown) => this.logger.error(e),
    );
  }

  protected changelog(meta: UpdateMeta): string {
    return releaseNotes(meta, this.i18n.activeLanguage);
  }

  protected subscribe(): void {
    void this.dialogs.open(newsletter);
  }

  protected goToHelp(): void {
    void this.screen.push('settings-help');
  }
}
