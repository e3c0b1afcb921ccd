import { Component, computed, inject, Injectable, input, signal, viewChild, type AfterViewInit } from '@angular/core';
import { IonNav } from '@ionic/angular/ion-nav';
import { Subject } from 'rxjs';
import type { NavStackEntry } from '../../services/navigation-state';
import { InTurn } from '../../services/in-turn';
import { tabs } from '../../services/tabs';
import { LoadingState } from '../loading-state';
import { Dialogs } from './dialogs';
import type { PageName, ScreenParams } from './pages';
import type { Screen } from './screen';
import { Stack } from './stack';

/** The 18 tabs by index: which one is selected, and the screens open in each. */
@Injectable({ providedIn: 'root' })
export class TabSet {
  private readonly dialogs = inject(Dialogs);
  private readonly stacks = new Map<number, Promise<Stack>>();
  private readonly joined = new Map<number, (stack: Stack) => void>();
  private readonly open = signal<ReadonlyMap<number, Stack>>(new Map());
  /** The last one that was there. */
  private entered?: number;
  private readonly opening = new InTurn();
  /** Only the newest of several openings counts. */
  private newest = 0;

  /** The tabs that exist so far; each is made when it is first needed. */
  readonly made = signal<readonly number[]>([]);
  readonly selected = signal<number | undefined>(undefined);
  /** The screen that the user sees. */
  readonly front = computed(() =>
    this.open()
      .get(this.selected() ?? -1)
      ?.top(),
  );
  /** The index of a tab whose screens, or what one of them keeps, have changed since it was made. */
  readonly changed$ = new Subject<number>();
  /** The index of a newly selected tab, after its top screen was entered. */
  readonly entered$ = new Subject<number>();
  /** The screens with which a tab begins. */
  initialScreens: (index: number) => Promise<NavStackEntry[]> = async (index) => [
    { page: tabs[index].root, params: {} },
  ];

  constructor() {
    this.dialogs.here = () => this.here();
  }

  /** Tells later whether the user is still on the screen that he sees now: nobody is called back from elsewhere. */
  here(): () => boolean {
    const screen = this.front();
    return () => !screen || this.front() === screen;
  }

  /** The screens of a tab, ready for more. */
  stack(index: number): Promise<Stack> {
    let stack = this.stacks.get(index);
    if (!stack) {
      stack = this.make(index);
      this.stacks.set(index, stack);
      // Without a network its code may not be there; the next call tries again.
      stack.catch(() => this.stacks.delete(index));
    }
    return stack;
  }

  /** Closes a screen, and goes to the tab from which it was opened, where there is one. */
  async goBackFrom(screen: Screen): Promise<void> {
    const { backTab } = screen.params;
    if (backTab !== undefined) await this.select(backTab);
    await screen.close(backTab === undefined);
  }

  /** Settles when the tab's top screen was entered, or when the user has chosen another tab before that. */
  async select(index: number): Promise<void> {
    if (this.selected() === index) return;
    const stack = this.stack(index);
    // Its code may be slow: the tab says so itself, and holds up no other one.
    this.bring(index);
    try {
      await stack;
    } catch (e) {
      if (this.selected() === index) {
        void this.dialogs.failure(e);
        this.bring(this.entered);
      }
      throw e;
    }
    if (this.selected() !== index) return;
    this.entered = index;
    this.entered$.next(index);
  }

  /** Closes what lies over the first screen of a tab. */
  async toRoot(index: number): Promise<void> {
    await this.open().get(index)?.toRoot();
  }

  private bring(index: number | undefined): void {
    const stack = (tab: number | undefined) => this.open().get(tab ?? -1);
    stack(this.selected())?.show(false);
    this.selected.set(index);
    stack(index)?.show(true);
  }

  /**
   * Opens a screen on top of another tab and selects the tab, if the user is still where he was. One that shows the same
   * there gives way, so that a link followed again makes no second copy.
   */
  async openIn(
    index: number,
    page: PageName,
    params: ScreenParams,
    shows: (open: ScreenParams) => boolean = () => false,
  ): Promise<void> {
    const isHere = this.here();
    const request = ++this.newest;
    let stack: Stack;
    try {
      stack = await this.stack(index);
      await stack.fetch(page);
    } catch (e) {
      void this.dialogs.failure(e);
      throw e;
    }
    await this.opening.run(async () => {
      if (request !== this.newest || !isHere()) return;
      const top = stack.top();
      await stack.push(page, params, false);
      await this.select(index);
      if (top?.page === page && shows(top.params)) await top.close(false);
    });
  }

  join(index: number, stack: Stack): void {
    this.open.update((open) => new Map(open).set(index, stack));
    this.joined.get(index)?.(stack);
  }

  private async make(index: number): Promise<Stack> {
    const joined = this.open().get(index) ?? new Promise<Stack>((resolve) => this.joined.set(index, resolve));
    this.made.update((made) => [...new Set([...made, index])]);
    const [stack, screens] = await Promise.all([joined, this.initialScreens(index)]);
    if (this.selected() === index) stack.show(true);
    try {
      await stack.insert(0, screens);
    } catch (e) {
      // One broken screen must not leave the tab empty.
      console.error(e);
      await stack.insert(0, [{ page: tabs[index].root, params: {} }]);
    }
    stack.stackChange.subscribe(() => this.changed$.next(index));
    return stack;
  }
}

@Component({
  selector: 'tab-pane',
  imports: [IonNav, LoadingState, Stack],
  template: `
    <ion-nav stack tab></ion-nav>
    @if (!stack()?.top()) {
      <loading-state />
    }
  `,
  styles: `
    loading-state {
      position: absolute;
      inset: 0;
    }
  `,
})
export class TabPane implements AfterViewInit {
  readonly index = input.required<number>();
  protected readonly stack = viewChild(Stack);
  private readonly tabSet = inject(TabSet);

  ngAfterViewInit(): void {
    this.tabSet.join(this.index(), this.stack()!);
  }
}
