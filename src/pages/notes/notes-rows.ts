import { Component, input, output } from '@angular/core';
import { DeletableRow } from '../../components/deletable-row';
import { SafeHtmlPipe } from '../../components/safe-html.pipe';
import { localDateString } from '../../services/time';
import type { ListedRow } from './sorting';

export interface ShownRow extends ListedRow {
  /** Markup. */
  titleVisible: string;
  /** The beginning of a note. */
  text?: string;
  /** The lists of all notes and of those without a category are always there. */
  fixed?: boolean;
}

/** Categories or notes to choose from. */
@Component({
  selector: 'notes-rows',
  imports: [DeletableRow, SafeHtmlPipe],
  template: `
    <ul class="entries column">
      @for (row of rows(); track row.id) {
        <li>
          @if (row.fixed) {
            <button type="button" class="entry" (click)="picked.emit(row)">
              <span class="title" [innerHTML]="row.titleVisible | safeHtml"></span>
            </button>
          } @else {
            <deletable-row (delete)="deleted.emit(row)">
              <button type="button" class="entry" (click)="picked.emit(row)">
                <span class="title">
                  <span [innerHTML]="row.titleVisible | safeHtml"></span>
                  @if (row.text) {
                    <small>{{ row.text }}</small>
                  }
                </span>
                @if (dated()) {
                  <time>{{ localDateString(row.timestamp) }}</time>
                }
              </button>
            </deletable-row>
          }
        </li>
      }
    </ul>
  `,
  styles: `
    small {
      display: -webkit-box;
      overflow: hidden;
      line-height: 1.4;
      -webkit-box-orient: vertical;
      -webkit-line-clamp: 2;
    }
  `,
})
export class NotesRows<Row extends ShownRow> {
  protected readonly localDateString = localDateString;
  readonly rows = input.required<readonly Row[]>();
  /** Shows when each was last changed. */
  readonly dated = input(false);
  readonly picked = output<Row>();
  readonly deleted = output<Row>();
}
