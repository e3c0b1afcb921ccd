import { effect, inject, Injectable, Injector, signal, type Type } from '@angular/core';
import { InTurn } from '../../services/in-turn';
import { TabSet } from './tab-set';

/** A component, and where it gets what it shows. */
export interface SideMenuContent {
  /** Tells the menus of the app apart. */
  id: string;
  component: Type<unknown>;
  /** Usually made by the screen that opens the menu, with itself among the providers. */
  injector: Injector;
}

/** The menu at the right of the window. It lies over the screen in front, which says what stands in it. */
@Injectable({ providedIn: 'root' })
export class SideMenu {
  private readonly tabSet = inject(TabSet);
  private element?: HTMLIonMenuElement;
  /** While it slides it would miss the next order. */
  private readonly moves = new InTurn();
  private standing?: SideMenuContent;
  readonly content = signal<SideMenuContent | undefined>(undefined);

  constructor() {
    // What a screen has opened concerns no other one.
    effect(() => {
      this.tabSet.front();
      void this.close();
    });
  }

  /** The root hands over the element that it draws. */
  attach(element: HTMLIonMenuElement): void {
    this.element = element;
  }

  open(content: SideMenuContent): Promise<void> {
    return this.moves.run(async () => {
      this.content.set(content);
      // The menu is enabled with the next drawing.
      await new Promise((drawn) => setTimeout(drawn));
      await this.element?.open();
    });
  }

  close(): Promise<void> {
    return this.moves.run(async () => {
      if (await this.element?.isOpen()) await this.element?.close();
    });
  }

  /** What a stroke from the right edge pulls in while no screen has opened a menu of its own; nothing to take it back. */
  offer(content: SideMenuContent | undefined): void {
    if (this.content() === this.standing) this.content.set(content);
    this.standing = content;
  }

  /** However it was closed. */
  closed(): void {
    this.content.set(this.standing);
  }
}
