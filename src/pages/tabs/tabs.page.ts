import { Component, computed, DestroyRef, effect, inject, Injector, type OnInit, output } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { TabPane, TabSet } from '../../components/navigation/tab-set';
import { whenQuiet } from '../../components/navigation/when-quiet';
import { AppLife, Display, SplashScreen } from '../../platform/device';
import { StoredValues } from '../../platform/values';
import { BrowserService } from '../../services/browser';
import { HomeService } from '../../services/home';
import { LoggerService } from '../../services/logger';
import type { NavStackEntry } from '../../services/navigation-state';
import { readingStyles } from '../../services/reading-styles';
import { SettingsService } from '../../services/settings';
import { startTarget, type StartTarget } from '../../services/share-links';
import { stackNames, TabIndex, tabs } from '../../services/tabs';
import { I18nService } from '../../services/translations';
import { OpenScreens, sameText } from './open-screens';
import { TabBar } from './tab-bar';
import { openUserContent } from './user-content-storage';

/** This very window has shown the address before, and was loaded anew. Known only until the address follows the screens. */
const again = history.state !== null;
/** Milliseconds after which the start goes on without a step that doesn't settle. */
const patience = 5000;

/** The tabs, each with its own screens: found again at start, and kept from then on. */
@Component({
  selector: 'page-tabs',
  imports: [TabBar, TabPane],
  template: `
    <div class="panes">
      @for (index of tabSet.made(); track index) {
        <tab-pane [index]="index" [class.unselected]="tabSet.selected() !== index" />
      }
    </div>
    <tab-bar [readingStyle]="reading() ? readingStyle() : ''" />
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      position: absolute;
      inset: 0;
    }
    .panes {
      position: relative;
      flex: 1;
    }
    tab-pane {
      position: absolute;
      inset: 0;
    }
    .unselected {
      display: none;
    }
  `,
})
export class TabsPage implements OnInit {
  protected readonly tabSet = inject(TabSet);
  private readonly settings = inject(SettingsService);
  private readonly homeService = inject(HomeService);
  private readonly injector = inject(Injector);
  private readonly i18n = inject(I18nService);
  private readonly logger = inject(LoggerService);
  private readonly values = inject(StoredValues);
  private readonly display = inject(Display);
  private readonly splash = inject(SplashScreen);
  private readonly life = inject(AppLife);
  private readonly phone = inject(BrowserService).phone;
  private readonly destroyed = inject(DestroyRef);
  private readonly openScreens = new OpenScreens();

  /** The tab with which the app starts is there. */
  readonly started = output();

  protected readonly readingStyle = toSignal(this.settings.readingStyle$, {
    initialValue: this.settings.getConfigs().readingStyle,
  });
  private readonly page = computed(() => this.tabSet.front()?.page ?? '');
  /** Also while something stands before the text that was opened from it. */
  protected readonly reading = computed(() =>
    this.tabSet
      .front()
      ?.stack.screens()
      .some(({ page }) => /-(read|edit|monitor)$/.test(page)),
  );

  /** Read before the address follows the screens. */
  private readonly link = startTarget(location.hash);
  /** Most screens have no link of their own; a reload comes back to them by their tab. */
  private readonly reloaded = tabs.findIndex(({ key }) => location.hash.startsWith(`#/tabs/${key}/`));

  constructor() {
    const saved = parseInt(this.values.get('savedTab') ?? '', 10);
    this.homeService.setSavedTab(tabs[saved] && saved);
    this.settings.showTabs$.pipe(takeUntilDestroyed()).subscribe((show) => this.handleTabbar(show));
    this.tabSet.entered$.pipe(takeUntilDestroyed()).subscribe((index) => this.saveTab(index));
    effect(() => this.screenEntered(this.page()));
    effect(() => {
      const { dataset } = document.body;
      if (this.reading() && this.readingStyle() !== readingStyles[0].name)
        dataset['readingStyle'] = this.readingStyle();
      else delete dataset['readingStyle'];
    });
  }

  /** Whatever fails on the way, the app ends up usable with its start tab selected. */
  async ngOnInit(): Promise<void> {
    this.handleTabbar(this.settings.getConfigs().showTabs);
    const languageApplied = await this.tried(this.applyLanguage());
    this.tabSet.initialScreens = (index) =>
      this.openScreens.initial(index, (before) => initialScreens(index, before, this.link, languageApplied));
    this.settings.setAppLoaded();
    const { startSection } = this.link;
    await this.tried(
      this.tabSet.select(startSection ? TabIndex[startSection] : Math.max(this.reloaded, TabIndex.home)),
    );
    this.started.emit();
    this.splash.hide();
    if (this.phone) this.coverWhilePaused();
    await whenQuiet();
    await this.tried(openUserContent(this.injector));
    await this.openScreens.known;
    for (const name of stackNames) await this.tried(this.tabSet.stack(TabIndex[name]));
  }

  /** A link to a passage chooses the language only for those who haven't chosen one. */
  private async applyLanguage(): Promise<boolean> {
    const { language } = this.link;
    if (!language || !(language.always || this.settings.isFirstLaunch())) return false;
    const { code } = language;
    const offered = async () => (await this.i18n.getLanguages()).some(({ abbr }) => abbr === code);
    if (code !== this.i18n.activeLanguage && !(await offered())) return false;
    this.settings.saveChanges({ uiLanguage: code });
    await this.i18n.setTranslation(code);
    return true;
  }

  /** So that the phone's list of open apps doesn't show what is being read. */
  private coverWhilePaused(): void {
    this.life.pause$.pipe(takeUntilDestroyed(this.destroyed)).subscribe(() => this.splash.show());
    this.life.resume$.pipe(takeUntilDestroyed(this.destroyed)).subscribe(() => this.splash.hide());
  }

  private handleTabbar(show: boolean): void {
    if (show) this.settings.showTabBar();
    else this.settings.hideTabBar();
  }

  private saveTab(index: number): void {
    if (index !== TabIndex.settings) this.values.set('savedTab', String(index));
    // Only now: a home screen entered by this very selection still offers the tab of the run before.
    this.homeService.setSavedTab();
    this.settings.setActiveTab(index);
  }

  private screenEntered(page: string): void {
    if (!page) return;
    // The read screens decide about the tab bar themselves.
    if (!page.endsWith('-read') && this.settings.getConfigs().showTabs) this.settings.showTabBar();
    if (this.phone) this.display.keepOn(this, /-(read|edit|monitor|fulltext)$/.test(page));
  }

  /** Logs a failure and goes on; a step that never settles is one too. */
  private async tried<T>(step: Promise<T>): Promise<T | undefined> {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const late = new Promise<never>((_, reject) => {
      timer = setTimeout(() => reject(new Error('A step of the start took too long')), patience);
    });
    try {
      return await Promise.race([step, late]);
    } catch (e) {
      this.logger.error(e);
      return undefined;
    } finally {
      clearTimeout(timer);
    }
  }
}

/** The screens with which a tab begins: those that were open before, then what the link asks for. */
function initialScreens(
  index: number,
  before: NavStackEntry[],
  link: StartTarget,
  languageApplied = false,
): NavStackEntry[] {
  const { key, root } = tabs[index];
  const screens: NavStackEntry[] = before[0]?.page === root ? before : [{ page: root, params: {} }, ...before];
  // The home screen greets only those whose language isn't known yet.
  if (key === 'home' && link.startSection && languageApplied) screens[0].params = { initParams: true };
  if (link.startSection !== key) return screens;
  if (link.homeParams) return [{ page: root, params: { ...screens[0].params, ...link.homeParams } }];
  if (link.downloadsParams) return [...screens, { page: 'settings-downloads', params: link.downloadsParams }];
  if (!link.readParams) return screens;
  const asked = { page: `${key}-read`, params: link.readParams };
  const same = (open: NavStackEntry) => sameText(index, open, asked);
  // Another tab may have stored its own screens since this one has.
  if (again) screens.splice(screens.findLastIndex(same) + 1 || screens.length);
  if (!same(screens.at(-1)!)) {
    const others = again && screens.at(-1)!.page === asked.page ? screens.slice(0, -1) : screens;
    return [...others, asked];
  }
  // The address of an open text is a link to it: a reload leaves the reader where they were.
  return asked.params['verseNumber'] ? [...screens.slice(0, -1), asked] : screens;
}
