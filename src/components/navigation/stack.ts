import {
  computed,
  Directive,
  ElementRef,
  EnvironmentInjector,
  HostAttributeToken,
  inject,
  Injector,
  output,
  signal,
} from '@angular/core';
import { IonNav } from '@ionic/angular/ion-nav';
import { AngularDelegate } from '@ionic/angular/common';
import { InTurn } from '../../services/in-turn';
import { closeOnBack } from './close-on-back';
import { Dialogs } from './dialogs';
import { PAGES, type PageName, type ScreenParams } from './pages';
import { Screen } from './screen';
import { focusScreen, rememberFocus } from './screen-focus';
import { whenQuiet } from './when-quiet';

/** The framework closes dialogs with 100. */
const aboveDialogs = 101;

const enterEvents = ['ionViewWillEnter', 'ionViewDidEnter'];
const leaveEvents = ['ionViewWillLeave', 'ionViewDidLeave'];
/** What a screen has heard last when it hears each of them. */
const heardBefore: Record<string, (string | undefined)[]> = {
  ionViewWillEnter: [undefined, ...leaveEvents],
  ionViewDidEnter: ['ionViewWillEnter'],
  ionViewWillLeave: enterEvents,
  ionViewDidLeave: ['ionViewWillLeave'],
};

/**
 * The screens of a tab (`<ion-nav stack tab>`) or of a dialog (`<ion-nav stack>`), from root to top. Its operations run one
 * after the other, whether or not one of them fails, and its screens enter and leave in pairs, as the user sees them.
 */
@Directive({ selector: 'ion-nav[stack]' })
export class Stack {
  private readonly nav = inject<ElementRef<HTMLIonNavElement>>(ElementRef).nativeElement;
  private readonly pages = inject(PAGES);
  private readonly dialogs = inject(Dialogs);
  private readonly queue = new InTurn();
  /** A tab's screens are on the screen only while the tab is selected. */
  private shown = inject(new HostAttributeToken('tab'), { optional: true }) === null;

  readonly screens = signal<readonly Screen[]>([]);
  readonly top = computed(() => this.screens().at(-1));
  /** The list of screens, or what one of them keeps, is another now. */
  readonly stackChange = output();

  constructor() {
    inject(IonNav); // It sets a delegate of its own first.
    this.nav.delegate = this.screenDelegate();
    this.hearInPairs();
    // In a dialog Back leads to the step before, and only from the first one out of it. One that still slides in counts.
    if (this.shown)
      closeOnBack(() => (this.nav.childElementCount > 1 ? () => void this.back() : undefined), aboveDialogs);
    const entered = ({ target }: Event) => {
      // The pane of a tab that was just chosen is shown with the next drawing.
      setTimeout(() => focusScreen(target as HTMLElement));
    };
    this.nav.addEventListener('ionViewDidEnter', entered, { capture: true });
    const entering = ({ target }: Event) => {
      const screen = target as HTMLElement;
      // Who opens it to write begins while it still slides in.
      if (screen.querySelector('input[data-first-focus]')) focusScreen(screen);
    };
    this.nav.addEventListener('ionViewWillEnter', entering, { capture: true });
    this.nav.addEventListener('focusin', (event) => {
      const screen = this.top()?.element;
      if (screen) rememberFocus(screen, event);
    });
  }

  /** Opens a screen on top, unless it is no longer wanted when its code has come. */
  async push(page: PageName, params: ScreenParams = {}, animated = true, wanted = () => true): Promise<void> {
    try {
      await this.insert(-1, [{ page, params }], animated, wanted);
    } catch (e) {
      // Without a network the page's code may not be there.
      void this.dialogs.failure(e);
      throw e;
    }
  }

  /** Gets the code of a page, so that it opens at once. */
  async fetch(page: PageName): Promise<void> {
    await this.pages[page].load();
  }

  /** Inserts several screens; those whose page no longer exists are left out. */
  async insert(
    position: number,
    entries: { page: string; params: ScreenParams }[],
    animated = false,
    wanted = () => true,
  ): Promise<void> {
    const known = entries.filter(({ page }) => Object.hasOwn(this.pages, page));
    if (!known.length) return;
    // Only the last one is shown: the others' code must not hold it up, nor its own what is asked for after it.
    await this.pages[known.at(-1)!.page].load();
    await this.next(async () => {
      if (!wanted()) return;
      const views = known.map(({ page, params }) => ({
        component: page,
        componentProps: { screen: new Screen(page, params, this) },
      }));
      await this.nav.insertPages(position, views as never, this.slide(animated));
      void whenQuiet().then(() => {
        for (const { page } of known) this.pages[page].load().catch(() => {});
      });
    });
  }

  toRoot(animated = true): Promise<void> {
    return this.next(async () => {
      if (this.screens().length > 1) await this.nav.popToRoot(this.slide(animated));
    });
  }

  remove(screen: Screen, animated = true): Promise<void> {
    return this.next(async () => {
      const position = this.screens().indexOf(screen);
      if (position >= 0) await this.nav.removeIndex(position, 1, this.slide(animated));
    });
  }

  /** The framework knows nothing of tabs: the screens hear nothing while theirs isn't selected, and nothing twice. */
  private hearInPairs(): void {
    const last = new WeakMap<EventTarget, string>();
    const hear = (event: Event) => {
      const screen = event.target!;
      if (this.shown && heardBefore[event.type].includes(last.get(screen))) last.set(screen, event.type);
      else event.stopImmediatePropagation();
    };
    for (const event of Object.keys(heardBefore)) this.nav.addEventListener(event, hear, { capture: true });
  }

  /** Who hasn't heard yet that he is in front, or no longer, does so now. */
  private tell(front?: Screen): void {
    for (const element of this.nav.children) {
      const events = element === front?.element ? enterEvents : leaveEvents;
      for (const event of events) element.dispatchEvent(new CustomEvent(event));
    }
  }

  private async back(): Promise<void> {
    await this.settled();
    if (this.screens().length > 1) await this.top()!.close();
  }

  /** Whether the user sees this screen. */
  isInFront(screen: Screen): boolean {
    return this.shown && this.top() === screen;
  }

  /** When all that was asked for so far is done. */
  settled(): Promise<void> {
    return this.queue.idle();
  }

  /** The tab was selected or left, perhaps while a screen opens or closes. */
  show(shown: boolean): void {
    if (shown === this.shown) return;
    this.shown = true;
    this.tell(shown ? this.top() : undefined);
    this.shown = shown;
  }

  changed(): void {
    this.stackChange.emit();
  }

  /** Quicker than usual, since a screen takes no touches until it has slid in. */
  private slide(animated: boolean) {
    return { animated: animated && this.shown, duration: 300 };
  }

  private next<T>(step: () => Promise<T>): Promise<T> {
    return this.queue.run(async () => {
      try {
        return await step();
      } finally {
        await this.update();
      }
    });
  }

  private async update(): Promise<void> {
    const length = await this.nav.getLength();
    const views = await Promise.all(Array.from({ length }, (_, position) => this.nav.getByIndex(position)));
    const screens = views.flatMap((view) => (view ? [view.params!['screen'] as Screen] : []));
    const before = this.screens();
    if (screens.length === before.length && screens.every((screen, i) => screen === before[i])) return;
    // The framework makes one of those below as well, and leaves it where keys and screen readers reach it.
    for (const { element } of screens.slice(0, -1)) element?.classList.add('ion-page-hidden');
    this.screens.set(screens);
    this.tell(this.top());
    this.changed();
  }

  /** Makes the pages' components, each with its own `Screen` to inject. */
  private screenDelegate(): HTMLIonNavElement['delegate'] {
    const environment = inject(EnvironmentInjector);
    const parent = inject(Injector);
    const angular = inject(AngularDelegate);
    const owners = new WeakMap<HTMLElement, ReturnType<AngularDelegate['create']>>();
    return {
      attachViewToDom: async (container, page: string, props, classes) => {
        const component = await this.pages[page].load();
        const screen = (props as { screen: Screen }).screen;
        const injector = Injector.create({ parent, providers: [{ provide: Screen, useValue: screen }] });
        const owner = angular.create(environment, injector);
        const element = (await owner.attachViewToDom(container, component, {}, classes)) as HTMLElement;
        owners.set(element, owner);
        screen.element = element;
        return element;
      },
      removeViewFromDom: async (container, element: HTMLElement) => {
        await owners.get(element)?.removeViewFromDom(container, element);
      },
    };
  }
}
