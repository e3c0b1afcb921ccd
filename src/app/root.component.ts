import { NgComponentOutlet } from '@angular/common';
import { afterNextRender, Component, ElementRef, inject, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonApp } from '@ionic/angular/ion-app';
import { IonMenu } from '@ionic/angular/ion-menu';
import { IonSplitPane } from '@ionic/angular/ion-split-pane';
import { debounceTime, filter, fromEvent, map, merge, startWith } from 'rxjs';
import { Dialogs } from '../components/navigation/dialogs';
import { focusScreen } from '../components/navigation/screen-focus';
import { ignoreSecondTaps } from '../components/navigation/second-tap';
import { SideMenu } from '../components/navigation/side-menu';
import { TabSet } from '../components/navigation/tab-set';
import { whenQuiet } from '../components/navigation/when-quiet';
import { Texts } from '../components/text.pipe';
import { TabsPage } from '../pages/tabs/tabs.page';
import { AppLife, Display, ScreenKeyboard, SystemBrowser } from '../platform/device';
import { BrowserService } from '../services/browser';
import { SettingsService } from '../services/settings';
import { I18nService } from '../services/translations';
import { ScreenAddress } from './screen-address';
import { LeftMenu } from './left-menu';
import { openLinksOutside } from './outside-links';
import { nameWindow } from './window-title';

/** The whole window: the left menu, which stays open beside the web edition on wide screens, and the tabs. */
@Component({
  selector: 'app-root',
  imports: [IonApp, IonMenu, IonSplitPane, LeftMenu, NgComponentOutlet, TabsPage],
  template: `
    <ion-app>
      <ion-split-pane contentId="main" [when]="wide" [disabled]="!browser">
        <ion-menu
          contentId="main"
          menuId="appMenu"
          type="overlay"
          [swipeGesture]="!menuLocked()"
          (ionDidClose)="focusFront()"
          (ionWillOpen)="menuWanted.set(true)"
        >
          @if (menuWanted()) {
            <left-menu />
          }
        </ion-menu>
        <div id="main" class="ion-page">
          <page-tabs (started)="makeMenu()" />
        </div>
      </ion-split-pane>
      <!-- Inside the split pane no menu opens on a wide screen. -->
      <ion-menu
        #side
        class="side-menu"
        contentId="main"
        menuId="sideMenu"
        side="end"
        type="overlay"
        [disabled]="!sideMenu.content()"
        (ionDidClose)="sideMenu.closed(); focusFront()"
      >
        @if (sideMenu.content(); as menu) {
          <ng-container *ngComponentOutlet="menu.component; injector: menu.injector" />
        }
      </ion-menu>
    </ion-app>
  `,
})
export class RootComponent {
  private readonly settingsService = inject(SettingsService);
  private readonly display = inject(Display);
  private readonly dialogs = inject(Dialogs);
  private readonly texts = inject(Texts);
  private readonly tabSet = inject(TabSet);
  protected readonly sideMenu = inject(SideMenu);
  private readonly side = viewChild.required<string, ElementRef<HTMLIonMenuElement>>('side', { read: ElementRef });
  /** A phone that is held sideways needs its width for the text. */
  protected readonly wide = '(min-width: 768px) and (min-height: 500px)';
  protected readonly browser = inject(BrowserService).browser;
  protected readonly menuLocked = signal(false);
  protected readonly menuWanted = signal(false);

  constructor() {
    inject(ScreenAddress).follow();
    nameWindow();
    openLinksOutside(inject(SystemBrowser));
    ignoreSecondTaps(() => this.tabSet.here());
    afterNextRender(() => this.sideMenu.attach(this.side().nativeElement));
    this.tellLanguage();
    void inject(AppLife).ended.then(() => this.askToOpenAgain());
    if (this.browser) this.settingsService.setTabBarStatus(false);
    else this.lockMenuWhileTextIsSelected();
    if (inject(BrowserService).android) this.keepImmersive();
  }

  /** Whatever the user did in this window now would be lost. */
  private async askToOpenAgain(): Promise<void> {
    await this.dialogs.ask('', this.texts.get('GENERAL_WINDOW_ENDED'), [{ text: this.texts.get('GENERAL_OK') }]);
  }

  /** Beside the screens it is seen at once; elsewhere the first screen needs the time to fetch what it shows. */
  protected async makeMenu(): Promise<void> {
    if (!this.browser) await whenQuiet();
    this.menuWanted.set(true);
  }

  /** A menu takes the focus with it when it closes. */
  protected focusFront(): void {
    const screen = this.tabSet.front()?.element;
    if (screen) focusScreen(screen);
  }

  /** Screen readers and the browser's translation go by it. */
  private tellLanguage(): void {
    const i18n = inject(I18nService);
    i18n.languageChanged$
      .pipe(startWith(i18n.activeLanguage), takeUntilDestroyed())
      .subscribe((language) => (document.documentElement.lang = language));
  }

  /** Android's full-screen mode follows its setting, and makes room for the keyboard. */
  private keepImmersive(): void {
    const keyboard = inject(ScreenKeyboard);
    const wanted = () => this.settingsService.getConfigs().immersiveMode;
    merge(
      this.settingsService.immersiveMode$,
      merge(inject(AppLife).resume$, keyboard.willHide$).pipe(
        filter(wanted),
        map(() => true),
      ),
      keyboard.willShow$.pipe(
        filter(wanted),
        map(() => false),
      ),
    )
      .pipe(startWith(wanted()), takeUntilDestroyed())
      .subscribe((on) => this.display.immersive(on));
  }

  /** Dragging a selection's end must not pull the menu in. */
  private lockMenuWhileTextIsSelected(): void {
    fromEvent(document, 'selectionchange')
      .pipe(debounceTime(50), takeUntilDestroyed())
      .subscribe(() => this.menuLocked.set(Boolean(getSelection()?.toString())));
  }
}
