import { BehaviorSubject, Subject } from 'rxjs';

/** Whether the app has started, which tab is open, and whether the tab bar is to be seen. Nothing of it is stored. */
export class RunState {
  private appLoaded = false;
  private backTabIndex = 0;
  private tabBarAllowed = true;
  private tabBarVisible = false;

  private readonly activeTab = new Subject<number>();
  private readonly backTab = new Subject<number>();
  private readonly tabBarShown = new BehaviorSubject(false);

  readonly activeTab$ = this.activeTab.asObservable();
  readonly backTab$ = this.backTab.asObservable();
  /** Whether the tab bar is on the screen; the only stream here that replays its value. */
  readonly tabBarShown$ = this.tabBarShown.asObservable();

  /** From now on screens save their state: the stored ones have been restored. */
  setAppLoaded(): void {
    this.appLoaded = true;
  }
  isAppLoaded = () => this.appLoaded;

  setActiveTab(index: number): void {
    this.activeTab.next(index);
  }

  /** The tab to which the settings tab leads back. */
  setBackTab(index: number): void {
    this.backTabIndex = index;
    this.backTab.next(index);
  }
  getBackTab = () => this.backTabIndex;

  /** The web edition never shows the tab bar. */
  setTabBarStatus(allowed: boolean): void {
    this.tabBarAllowed = allowed;
  }

  showTabBar(mark = true): void {
    if (mark) this.tabBarVisible = true;
    if (this.tabBarAllowed && this.tabBarVisible) this.tabBarShown.next(true);
  }

  hideTabBar(mark = true): void {
    if (mark) this.tabBarVisible = false;
    this.tabBarShown.next(false);
  }
}
