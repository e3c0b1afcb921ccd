/*
 * Draws one home card from its inputs and reports taps by position, so whoever places it loads the
 * rows and opens them. The tab key picks the entry of `tabs` that gives both the icon and the tab
 * to switch to. Undefined rows, an empty array and a filled one look different: a blank, a line
 * saying there are none, or the list. A failure shows only while there are no rows.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { Failures } from '../../../components/failures';
import { TabSet } from '../../../components/navigation/tab-set';
import { SafeHtmlPipe } from '../../../components/safe-html.pipe';
import { TextPipe } from '../../../components/text.pipe';
import { type TabKey, tabs } from '../../../services/tabs';

export interface LatestRow {
  icon: string;
  /** May hold markup. */
  title: string;
  /**
   * Shown by interpolation, so markup in it would appear as literal text, unlike in the title.
   */
  subtitle: string;
}

/** The newest material of a tab, and the way to all of it. Without any it is a single line. */
@Component({
  selector: 'latest-card',
  host: { class: 'card', '[class.none]': '!rows()?.length' },
  imports: [IonIcon, SafeHtmlPipe, TextPipe],
  template: `
    <header>
      <ion-icon [name]="facts().icon" aria-hidden="true" />
      <h2>
        {{ titleKey() | text }}
        @if (!rows()?.length) {
          <small>{{ failed() ? (reason() | text) : rows() ? ('HOME_NO_ENTRIES' | text) : '&nbsp;' }}</small>
        }
      </h2>
      <button type="button" class="action" (click)="viewAll()">{{ 'HOME_VIEW_ALL' | text }}</button>
    </header>
    @if (rows()?.length) {
      <ul class="entries">
        @for (row of rows(); track $index) {
          <li>
            <button type="button" class="entry" (click)="opened.emit($index)">
              <ion-icon [name]="row.icon" aria-hidden="true" />
              <span class="title">
                <span [innerHTML]="row.title | safeHtml"></span>
                <small>{{ row.subtitle }}</small>
              </span>
            </button>
          </li>
        }
      </ul>
    }
  `,
  styles: `
    /* A long title is read where it leads to. */
    .title > span {
      display: -webkit-box;
      overflow: hidden;
      overflow-wrap: anywhere;
      -webkit-box-orient: vertical;
      -webkit-line-clamp: 2;
    }
    /* Where there is room the three stand side by side. */
    @container (min-width: 640px) {
      .entries {
        display: grid;
        grid-template-columns: repeat(3, minmax(0, 1fr));
        padding: 0 6px 8px;
      }
      .entries .entry {
        align-items: flex-start;
        height: 100%;
        padding: 8px 10px;
        border: 0;
        border-radius: 8px;
      }
    }
  `,
})
export class LatestCard {
  private readonly tabSet = inject(TabSet);
  private readonly failures = inject(Failures);
  readonly tab = input.required<TabKey>();
  readonly titleKey = input.required<string>();
  /** Absent until they were read. */
  readonly rows = input.required<readonly LatestRow[] | undefined>();
  /** Why they couldn't be read: that is not to look as if there were none. */
  readonly failed = input<unknown>(false);
  /**
   * The template reads this only while `failed` is truthy and no rows are there, so the default
   * `false` never has to yield a text.
   */
  protected readonly reason = computed(() => this.failures.reason(this.failed()));
  /** The position of the tapped one. */
  readonly opened = output<number>();
  /**
   * The `!` relies on `tabs` having an entry for the given key; without one, reading the icon
   * would throw while the card is drawn.
   */
  protected readonly facts = computed(() => tabs.find(({ key }) => key === this.tab())!);

  protected viewAll(): void {
    // Selection goes by position in `tabs`. `indexOf` compares by identity, which works because
    // `facts` returns the very object out of that array; a copy would give -1.
    void this.tabSet.select(tabs.indexOf(this.facts()));
  }
}
