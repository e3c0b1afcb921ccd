import { Component, computed, effect, inject, type OnInit } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { TabPane, TabSet } from '../../components/navigation/tab-set';
import { Display, SplashScreen } from '../../platform/device';
import { StoredValues } from '../../platform/values';
import { HomeService } from '../../services/home';
import { LoggerService } from '../../services/logger';
import { type NavStackEntry, type NavStacks, StateService } from '../../services/navigation-state';
import { SettingsService } from '../../services/settings';
import { stackNames, TabIndex, tabs, type StackName } from '../../services/tabs';
import { TabBar } from './tab-bar';

const savedTabKey = 'savedTab';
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
  private readonly stateService = inject(StateService);
  private readonly homeService = inject(HomeService);
  private readonly logger = inject(LoggerService);
  private readonly values = inject(StoredValues);
  private readonly display = inject(Display);
  private readonly splash = inject(SplashScreen);

  protected readonly readingStyle = toSignal(this.settings.readingStyle$, {
    initialValue: this.settings.getConfigs().readingStyle,
  });
  private readonly page = computed(() => this.tabSet.front()?.page ?? '');
  protected readonly reading = computed(() => /-(read|edit|monitor)$/.test(this.page()));

  constructor() {
    const saved = parseInt(this.values.get(savedTabKey) ?? '', 10);
    this.homeService.setSavedTab(tabs[saved] && saved);
    this.settings.showTabs$.pipe(takeUntilDestroyed()).subscribe((show) => this.handleTabbar(show));
    this.tabSet.entered$.pipe(takeUntilDestroyed()).subscribe((index) => this.saveTab(index));
    this.tabSet.changed$.pipe(takeUntilDestroyed()).subscribe((index) => void this.saveStack(index));
    effect(() => this.screenEntered(this.page()));
  }

  /** Whatever fails on the way, the app ends up usable with its start tab selected. */
  async ngOnInit(): Promise<void> {
    this.handleTabbar(this.settings.getConfigs().showTabs);
    const stacks = this.tried(this.stateService.getSavedNavStacks());
    this.tabSet.initialScreens = async (index) => initialScreens(index, await stacks);
    this.settings.setAppLoaded();
    await this.tried(this.tabSet.select(TabIndex.home));
    this.splash.hide();
    await idle();
    for (const name of stackNames) await this.tried(this.tabSet.stack(TabIndex[name]));
  }

  private handleTabbar(show: boolean): void {
    if (show) this.settings.showTabBar();
    else this.settings.hideTabBar();
  }

  private saveTab(index: number): void {
    if (index !== TabIndex.settings) this.values.set(savedTabKey, String(index));
    // Only now: a home screen entered by this very selection still offers the tab of the run before.
    this.homeService.setSavedTab();
    this.settings.setActiveTab(index);
  }

  private screenEntered(page: string): void {
    if (!page) return;
    // The read screens decide about the tab bar themselves.
    if (!page.endsWith('-read') && this.settings.getConfigs().showTabs) this.settings.showTabBar();
    this.display.keepOn(/-(read|edit|monitor|fulltext)$/.test(page));
  }

  private async saveStack(index: number): Promise<void> {
    const name = tabs[index].key as StackName;
    if (!stackNames.includes(name)) return;
    const screens = (await this.tabSet.stack(index)).screens();
    await this.stateService
      .saveNavStack(
        name,
        screens.map(({ page, params }) => ({ page, params })),
      )
      .catch((e: unknown) => this.logger.error(e));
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

/** The stored screens of a tab above its root; each knows by `saved` that it was open before. */
function initialScreens(index: number, stacks: NavStacks | undefined): NavStackEntry[] {
  const { key, root } = tabs[index];
  const stored = stacks?.[key as StackName] ?? [];
  const restored = stored.map(({ page, params }) => ({ page, params: { ...params, saved: true } }));
  return restored[0]?.page === root ? restored : [{ page: root, params: {} }, ...restored];
}

const idle = () =>
  new Promise<void>((resolve) => {
    if ('requestIdleCallback' in window) requestIdleCallback(() => resolve(), { timeout: 2000 });
    else setTimeout(resolve, 200);
  });
