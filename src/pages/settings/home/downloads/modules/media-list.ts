/*
 * Draws the rows of a list of recordings and reports clicks as outputs; saving, deleting and
 * opening are left to the page that uses it. The items pass through rows(), which cuts them to the
 * number in drawn, and an effect raises that number step by step until it covers the list. As long
 * as there are no items, a loading state with a retry takes the place of the rows.
 */
import { Component, computed, effect, input, output, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { plainText } from '../../../../../components/inner-text';
import { LoadingState } from '../../../../../components/loading-state';
import { SafeHtmlPipe } from '../../../../../components/safe-html.pipe';
import { TextPipe } from '../../../../../components/text.pipe';
import type { MediaListItem } from '../../../../../content/module-record';

/** A collection has thousands of recordings: what fits into a window comes first, the rest in steps of as many. */
const rowsAtOnce = 40;

/** Rows with what can be saved and what is saved. */
@Component({
  selector: 'media-list',
  imports: [IonIcon, LoadingState, SafeHtmlPipe, TextPipe],
  template: `
    @if (rows(); as rows) {
      <ul class="entries">
        @for (item of rows; track item.id) {
          <li class="entry">
            @if (opens()) {
              <button type="button" class="title" (click)="opened.emit(item)">
                @if (markup()) {
                  <span [innerHTML]="item.title | safeHtml"></span>
                } @else {
                  <span>{{ item.title }}</span>
                }
                <ion-icon class="onward" name="general-arrow-right" aria-hidden="true" />
              </button>
            } @else {
              <span class="title">{{ item.title }}</span>
            }
            @if (item.download) {
              <button
                type="button"
                class="action"
                [disabled]="!online()"
                [attr.aria-label]="('GENERAL_DOWNLOAD' | text) + ' ' + plain(item)"
                (click)="download.emit(item)"
              >
                <ion-icon name="general-download" aria-hidden="true" />
              </button>
            }
            @if (item.delete) {
              <button
                type="button"
                class="action delete"
                [attr.aria-label]="('GENERAL_DELETE' | text) + ' ' + plain(item)"
                (click)="delete.emit(item)"
              >
                <ion-icon name="general-trashbin" aria-hidden="true" />
              </button>
            }
          </li>
        } @empty {
          <li class="none">{{ 'HOME_NO_ENTRIES' | text }}</li>
        }
      </ul>
    } @else {
      <loading-state [failed]="failed()" (retry)="retry.emit()" />
    }
  `,
  styles: `
    :host {
      display: block;
    }
    .entry {
      content-visibility: auto;
      contain-intrinsic-height: auto 49px;
      gap: 0;
      padding-block: 2px;
    }
    button.title {
      display: flex;
      align-items: center;
      justify-content: space-between;
      gap: 10px;
      min-height: 44px;
      padding: 0;
      border: 0;
      background: none;
      color: inherit;
      font: inherit;
      line-height: 1.35;
      text-align: start;
      cursor: pointer;
    }
    span {
      min-width: 0;
      overflow-wrap: break-word;
    }
    .onward {
      flex: none;
      font-size: 16px;
      color: var(--faint);
      opacity: 0.6;
    }
    .action {
      display: flex;
      align-items: center;
      justify-content: center;
      width: 44px;
      padding: 0;
      font-size: 21px;
    }
    .action:last-child {
      margin-inline-end: -10px;
    }
    .action:disabled {
      opacity: 0.4;
    }
    :is(.delete, .none) {
      color: var(--faint);
    }
    .none {
      padding: 14px 16px;
    }
    loading-state {
      padding-block: 16px;
    }
  `,
})
export class MediaList {
  /**
   * While undefined, the loading state is shown; an empty array counts as loaded and gives the
   * single row that says there are no entries.
   */
  readonly items = input.required<readonly MediaListItem[] | undefined>();
  /** They couldn't be read. What was read before is shown all the same. */
  readonly failed = input.required<unknown>();
  /**
   * Being offline disables the download buttons alone; deleting and opening stay possible.
   */
  readonly online = input.required<boolean>();
  /** Whether the rows lead further. */
  readonly opens = input(false);
  /** Whether the titles hold markup. */
  readonly markup = input(false);
  readonly retry = output();
  readonly opened = output<MediaListItem>();
  readonly download = output<MediaListItem>();
  readonly delete = output<MediaListItem>();

  /** Never fewer than before, so that a change leaves the user at the same row. */
  private readonly drawn = signal(rowsAtOnce);
  /**
   * Follows both signals, so new items show up at once, cut to the number reached so far.
   * Undefined stays undefined, which the template needs to tell waiting from empty.
   */
  protected readonly rows = computed(() => this.items()?.slice(0, this.drawn()));

  constructor() {
    // Runs again when the items or the number drawn change, so one step arranges the next. With
    // 100 items the number goes 40, 80, 120 and then rests; a list of 40 or fewer needs no step.
    effect((onCleanup) => {
      if (this.drawn() >= (this.items()?.length ?? 0)) return;
      // The timer lets the browser paint and take input between two steps; adding thousands of
      // rows in one go would block it.
      const step = setTimeout(() => this.drawn.update((count) => count + rowsAtOnce));
      // Stops a waiting step when the items change or the component is destroyed, so no two timers
      // run side by side.
      onCleanup(() => clearTimeout(step));
    });
  }

  /**
   * The labels of the buttons are attributes, where tags would count as text; markup is therefore
   * reduced to its words first.
   */
  protected readonly plain = ({ title }: MediaListItem) => (this.markup() ? plainText(title) : title);
}
