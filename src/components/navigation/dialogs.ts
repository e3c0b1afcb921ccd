import { inject, Injectable, Injector, type Type } from '@angular/core';
import { ToastController } from '@ionic/angular/toast-controller';
import { InTurn } from '../../services/in-turn';
import { PowerControlService } from '../../services/power-control';
import { Failures } from '../failures';
import { Texts } from '../text.pipe';
import { closeMenu } from './close-menu';
import { makeOverlays } from './overlays';
import { PAGES, type PageName, type ScreenParams } from './pages';

/** As the framework has it: dialogs are above, what a screen opens in itself below. */
const menuPriority = 99;

/** A page shown as a dialog or popover gets it with `inject(Dialog)`. */
export class Dialog {
  constructor(
    readonly params: ScreenParams,
    readonly close: (result?: unknown) => Promise<unknown>,
  ) {}
}

export interface AlertChoice<T> {
  text: string;
  value?: T;
  /** "cancel" also stands for a tap beside the alert; "safe" is what to choose when in doubt. */
  role?: 'cancel' | 'destructive' | 'safe';
}

/** Whatever lies over the screens for a while. Each gives its result, or nothing when it was dismissed. */
@Injectable({ providedIn: 'root' })
export class Dialogs {
  private readonly pages = inject(PAGES);
  private readonly injector = inject(Injector);
  private readonly texts = inject(Texts);
  private readonly failures = inject(Failures);
  private readonly power = inject(PowerControlService);
  private readonly toasts = inject(ToastController);
  private madeOverlays?: ReturnType<typeof makeOverlays>;
  private readonly notices = new InTurn();
  private lastNotice?: HTMLIonToastElement;
  /** Pages and questions; the second tap of a double one opens nothing. */
  private readonly opened = new Set<string>();
  /** On the screen itself. */
  private focusedBelow: HTMLElement | null = null;
  /** Given by the tabs: tells later whether the user is still where he is now. */
  here = () => () => true;

  private get overlays(): ReturnType<typeof makeOverlays> {
    return (this.madeOverlays ??= makeOverlays(this.injector));
  }

  /** A page that covers the screen, or stands in its middle on wide ones. */
  async open<T>(page: PageName, params: ScreenParams = {}, cssClass = ''): Promise<T | undefined> {
    return this.show<T>(page, params, async (component, injector) => {
      const modal = await this.overlays.modals.create({ component, injector, cssClass });
      modal.addEventListener('willPresent', () => nameByTitle(modal), { once: true });
      return modal;
    });
  }

  /** A page beside what was tapped. What it tells of the screen can be asked when its code has come. */
  async popover<T>(
    page: PageName,
    event: Event,
    params: ScreenParams | (() => ScreenParams) = {},
    cssClass = '',
  ): Promise<T | undefined> {
    const htmlAttributes = { role: 'dialog', 'aria-label': nameOf(event.target) };
    return this.show<T>(page, params, (component, injector) =>
      this.overlays.popovers.create({ component, injector, event, cssClass, htmlAttributes }),
    );
  }

  /** A question that is about a screen goes when that is left. */
  async ask<T>(
    header: string,
    message: string,
    choices: AlertChoice<T>[],
    left?: Promise<unknown>,
  ): Promise<T | undefined> {
    return this.single(`${header}\n${message}`, async () => {
      let chosen: T | undefined;
      const buttons = choices.map(({ text, value, role }) => ({ text, role, handler: () => void (chosen = value) }));
      const alert = await this.overlays.alerts.create({ header, message, buttons });
      // Whoever has asked acts while the question still fades away: the window may be closed right behind the answer.
      const answered = alert.onWillDismiss();
      await this.present(alert);
      void left?.then(() => alert.dismiss());
      await answered;
      return chosen;
    });
  }

  /** Asks before something is deleted. */
  async confirmDelete(message: string): Promise<boolean> {
    const choices: AlertChoice<boolean>[] = [
      { text: this.texts.get('GENERAL_CANCEL'), role: 'cancel' },
      { text: this.texts.get('GENERAL_DELETE'), value: true, role: 'destructive' },
    ];
    return (await this.ask(this.texts.get('GENERAL_CONFIRMATION'), message, choices)) === true;
  }

  /** A short text that goes by itself; a newer one replaces it. */
  async notice(message: string, duration = 1500, position: 'middle' | 'bottom' = 'middle'): Promise<void> {
    await this.shownNotice(message, duration, position);
  }

  /** The same, for whoever may have to take it away sooner. */
  async shownNotice(message: string, duration: number, position: 'middle' | 'bottom'): Promise<HTMLIonToastElement> {
    return this.notices.run(async () => {
      const notice = await this.toasts.create({ message, duration, position });
      await this.lastNotice?.dismiss();
      await notice.present();
      return (this.lastNotice = notice);
    });
  }

  /** Tells in a notice that something has failed. */
  failure(e?: unknown): Promise<void> {
    return this.notice(this.texts.get(this.failures.reason(e)));
  }

  /** Covers the screen and keeps the machine awake until the work has ended; `report` rewrites the text. */
  async during<T>(text: string, work: (report: (text: string) => void) => Promise<T>): Promise<T> {
    const holder = {};
    const overlay = await this.overlays.loadings.create({ message: text });
    this.power.enable(holder);
    try {
      await this.present(overlay);
      return await work((message) => (overlay.message = message));
    } finally {
      this.power.disable(holder);
      // Whoever waited can go on while it still fades away.
      overlay.style.pointerEvents = 'none';
      void overlay.dismiss();
    }
  }

  /** Closes what lies on top: a dialog, a side menu, or whatever the screen in front has opened. False when there is none. */
  closeTop(): boolean {
    // A long operation can't be left.
    if (document.querySelector('ion-loading')) return true;
    let first = { priority: -1, close: () => {} };
    const register = (priority: number, close: () => void) => {
      if (priority > first.priority) first = { priority, close };
    };
    const menu = document.querySelector<HTMLIonMenuElement>('ion-menu.show-menu:not(.menu-pane-visible)');
    if (menu) register(menuPriority, () => void closeMenu(menu));
    // This is how the framework tells its overlays of a phone's Back button; screens listen as well.
    document.dispatchEvent(new CustomEvent('ionBackButton', { detail: { register } }));
    first.close();
    return first.priority >= 0;
  }

  private async show<T>(
    page: PageName,
    params: ScreenParams | (() => ScreenParams),
    create: (component: Type<unknown>, injector: Injector) => Promise<HTMLIonModalElement | HTMLIonPopoverElement>,
  ): Promise<T | undefined> {
    const isHere = this.here();
    return this.single(page, async () => {
      try {
        const component = await this.pages[page].load();
        if (!isHere()) return undefined;
        const close = (result?: unknown) => overlay.dismiss(result);
        const overlay = await create(
          component,
          Injector.create({
            parent: this.injector,
            providers: [
              { provide: Dialog, useValue: new Dialog(params instanceof Function ? params() : params, close) },
            ],
          }),
        );
        // Whoever opened it can act while the dialog still fades away.
        const result = overlay.onWillDismiss<T>();
        await this.present(overlay);
        return (await result).data;
      } catch (e) {
        // Without a network its code may not be there.
        void this.failure(e);
        throw e;
      }
    });
  }

  /** The framework would give the focus back with a scroll, and lose it where one dialog has led to the next. */
  private async present(overlay: Pick<HTMLIonAlertElement, 'onDidDismiss' | 'present'>): Promise<void> {
    const { activeElement } = document;
    const focused = (activeElement?.shadowRoot?.activeElement ?? activeElement) as HTMLElement | null;
    if (!activeElement?.closest('ion-modal, ion-popover, ion-alert')) this.focusedBelow = focused;
    void overlay.onDidDismiss().then(() => {
      if (document.activeElement !== document.body) return;
      (focused?.isConnected ? focused : this.focusedBelow)?.focus({ preventScroll: true });
    });
    await overlay.present();
  }

  private async single<T>(what: string, show: () => Promise<T>): Promise<T | undefined> {
    if (this.opened.has(what)) return undefined;
    this.opened.add(what);
    try {
      return await show();
    } finally {
      this.opened.delete(what);
    }
  }
}

/** A popover is called as the button that opens it. */
function nameOf(opener: EventTarget | null): string {
  const button = opener instanceof Element ? opener.closest('button, ion-button, ion-item') : null;
  // The framework's buttons keep their name inside.
  const named = button?.shadowRoot?.querySelector('[aria-label]') ?? button;
  return named?.getAttribute('aria-label') ?? button?.textContent.trim() ?? '';
}

/** For screen readers, which would else call it just a dialog. */
function nameByTitle(modal: HTMLIonModalElement): void {
  const title = modal.querySelector('ion-title')?.textContent.trim();
  if (title) modal.shadowRoot?.querySelector('[role="dialog"]')?.setAttribute('aria-label', title);
}
