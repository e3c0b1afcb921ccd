/*
 * Draws the bar with which the user changes between tabs. Settings arrive as observables and are
 * turned into signals, from which the template decides whether the bar and each button are
 * displayed. A click goes to the shared `TabSet` by the tab's position, and its selection comes
 * back as the marked button. Hidden tabs keep their button element, so positions here and in
 * `tabs` stay the same.
 */
import { Component, computed, inject, input } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TabSet } from '../../components/navigation/tab-set';
import { ControlNamePipe, TextPipe } from '../../components/text.pipe';
import type { ReadingStyle } from '../../services/reading-styles';
import { SettingsService } from '../../services/settings';
import { tabs } from '../../services/tabs';

/** The buttons of the tabs that the settings show. */
@Component({
  selector: 'tab-bar',
  imports: [ControlNamePipe, IonIcon, TextPipe],
  template: `
    <nav
      class="tabbar"
      [class]="readingStyle()"
      [class.show-tabbar]="shown()"
      [class.hide-tabbar]="!shown()"
      [attr.aria-label]="'tabs' | controlName"
    >
      @for (tab of tabs; track tab.key) {
        <button
          class="tab-button"
          type="button"
          [class.tab-hidden]="!visible()[$index]"
          [attr.aria-label]="'SECTION_' + tab.key.toUpperCase() | text"
          [attr.aria-current]="tabSet.selected() === $index ? 'page' : null"
          (click)="tabSet.select($index)"
        >
          @if (visible()[$index]) {
            <ion-icon [name]="tab.icon" aria-hidden="true" />
          }
        </button>
      }
    </nav>
  `,
  styles: `
    .tabbar {
      display: flex;
      justify-content: center;
      padding-bottom: var(--ion-safe-area-bottom);
      border-top: 1px solid var(--ion-border-color);
      background: var(--ion-tab-bar-background);
      color: var(--ion-color-medium);
    }
    :host-context([data-reading-style]) .tabbar {
      border-color: var(--line);
      background: var(--bar);
      color: var(--faint);
      --ion-color-primary: var(--accent);
    }
    .tab-button {
      flex: 1;
      max-width: 120px;
      height: 50px;
      border: 0;
      background: none;
      color: inherit;
      font-size: 25px;
      cursor: pointer;
    }
    .tab-button[aria-current] {
      color: var(--ion-color-primary);
    }
    .tab-button:focus-visible {
      outline: 2px solid var(--ion-color-primary);
      outline-offset: -4px;
      border-radius: 10px;
    }
    .hide-tabbar,
    .tab-hidden {
      display: none;
    }
  `,
})
export class TabBar {
  protected readonly tabs = tabs;
  protected readonly tabSet = inject(TabSet);
  private readonly settings = inject(SettingsService);
  /**
   * A snapshot of the settings, read once, so that the two signals below have a value even before
   * their observables emit.
   */
  private readonly start = this.settings.getConfigs();
  private readonly sections = toSignal(this.settings.showTabsSections$, { initialValue: this.start.showTabsSections });
  private readonly content = toSignal(this.settings.contentSectionEnabled$, {
    initialValue: this.start.contentSectionEnabled,
  });

  /** The style of the text above the bar, on reading screens. */
  readonly readingStyle = input<ReadingStyle | ''>('');
  /**
   * Has no initial value: `requireSync` throws unless the observable emits at the moment of
   * subscribing.
   */
  protected readonly shown = toSignal(this.settings.tabBarShown$, { requireSync: true });
  protected readonly visible = computed(() => {
    const content: Partial<Record<string, boolean>> = this.content();
    // One entry for each tab, in the order of `tabs`, because the template looks it up by
    // `$index`. A tab needs its section switched on, and only an explicit false in `content` hides
    // it then: true with false gives false, while true with no entry gives true.
    return tabs.map(({ key }) => this.sections()[key] && content[key] !== false);
  });
}
