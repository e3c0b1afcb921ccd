import { Component, inject, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { MenuButton } from '../../components/menu-button';
import { Dialogs } from '../../components/navigation/dialogs';
import { Screen } from '../../components/navigation/screen';
import { TextPipe } from '../../components/text.pipe';
import { Network } from '../../platform/network';
import { BrowserService } from '../../services/browser';
import { HomeService } from '../../services/home';
import { SettingsService } from '../../services/settings';
import { I18nService } from '../../services/translations';
import { HomeAlertsComponent } from './widgets/home-alerts';
import { HomeAppUpdateComponent } from './widgets/home-app-update';
import { HomeContentUpdatesComponent } from './widgets/home-content-updates';
import { HomeNotesComponent } from './widgets/home-notes';
import { HomeOfflineVersionComponent } from './widgets/home-offline-version';
import { HomeSavedTabComponent } from './widgets/home-saved-tab';
import { HomeSearchComponent } from './widgets/home-search';
import { LatestRecords } from './widgets/latest-records';

/** Where the app opens: a search, news, and what the reader has done last. */
@Component({
  selector: 'page-home',
  host: { class: 'ion-page' },
  imports: [
    HomeAlertsComponent,
    HomeAppUpdateComponent,
    HomeContentUpdatesComponent,
    HomeNotesComponent,
    HomeOfflineVersionComponent,
    HomeSavedTabComponent,
    HomeSearchComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonTitle,
    IonToolbar,
    LatestRecords,
    MenuButton,
    TextPipe,
  ],
  templateUrl: './home.page.html',
  styleUrl: './home.page.css',
})
export class HomePage {
  private readonly screen = inject(Screen);
  private readonly dialogs = inject(Dialogs);
  private readonly network = inject(Network);
  private readonly settingsService = inject(SettingsService);
  private readonly homeService = inject(HomeService);
  private readonly i18n = inject(I18nService);
  protected readonly browser = inject(BrowserService).browser;
  protected readonly widgetsVisibility = signal(this.homeService.getWidgetsVisibility());
  private welcomeDisplayed = false;

  private readonly searchComponent = viewChild.required(HomeSearchComponent);
  private readonly savedTabComponent = viewChild.required(HomeSavedTabComponent);
  private readonly alertsComponent = viewChild.required(HomeAlertsComponent);
  private readonly appUpdateComponent = viewChild.required(HomeAppUpdateComponent);
  private readonly contentUpdatesComponent = viewChild.required(HomeContentUpdatesComponent);

  constructor() {
    this.homeService.toggleWidgetsVisibility$
      .pipe(takeUntilDestroyed())
      .subscribe((visibility) => this.widgetsVisibility.set({ ...visibility }));
  }

  ionViewWillEnter(): void {
    this.savedTabComponent().getSavedTab();
    void this.searchComponent().loadActiveModules();
    if (this.browser || !this.network.online) return;
    void this.alertsComponent().checkForAlerts();
    this.appUpdateComponent().checkForAppUpdates();
    void this.contentUpdatesComponent().checkForContentUpdates();
  }

  /** On the first launch, unless a link has chosen the language already. */
  ionViewDidEnter(): void {
    if (!this.settingsService.isFirstLaunch() || this.screen.params['initParams'] || this.welcomeDisplayed) return;
    this.welcomeDisplayed = true;
    void this.dialogs.open('home-welcome');
  }

  protected toggleSettingsPopover(event: Event): void {
    void this.dialogs.popover('home-settings', event, {}, `home-settings-popover ${this.i18n.activeLanguage}`);
  }
}
