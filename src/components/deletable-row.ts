import { Component, ElementRef, inject, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TextPipe } from './text.pipe';

/** The row that was drawn aside last. It goes back as soon as the user does something else. */
let open: HTMLElement | undefined;
/** The row that the present tap sends back. Nothing else comes of it. */
let closing: HTMLElement | undefined;
document.addEventListener('pointerdown', ({ target }) => {
  const closes = open?.scrollLeft && !open.querySelector('.delete')?.contains(target as Node);
  closing = closes ? open : undefined;
  closing?.scrollTo({ left: 0, behavior: 'smooth' });
});
document.addEventListener(
  'click',
  (event) => {
    // Keys click too.
    if (event.detail && closing?.contains(event.target as Node)) event.stopPropagation();
  },
  true,
);

/** A row of a list with a Delete button beside it: a stroke brings it in, and with a mouse it stands at the row's end. */
@Component({
  selector: 'deletable-row',
  imports: [IonIcon, TextPipe],
  host: { '(scroll)': 'opened()' },
  template: `
    <ng-content />
    <button type="button" class="delete" (click)="delete.emit()">
      <ion-icon name="general-close" aria-hidden="true" />
      <span>{{ 'GENERAL_DELETE' | text }}</span>
    </button>
  `,
  styles: `
    :host {
      position: relative;
      display: flex;
      overflow-x: auto;
      overscroll-behavior-x: contain;
      scroll-snap-type: x mandatory;
      scrollbar-width: none;
    }
    :host > ::ng-deep * {
      flex: 0 0 100%;
      scroll-snap-align: start;
    }
    .delete {
      flex: 0 0 auto;
      display: flex;
      align-items: center;
      gap: 6px;
      min-width: 88px;
      padding: 0 14px;
      border: 0;
      background: var(--danger);
      color: var(--paper);
      font: inherit;
      font-size: 15px;
      font-weight: 600;
      cursor: pointer;
      scroll-snap-align: end;
    }
    @media (hover: hover) {
      :host {
        overflow: visible;
      }
      .delete {
        position: absolute;
        inset: 4px 0 5px auto;
        border-radius: 10px;
        background: var(--raised);
        color: var(--danger);
        box-shadow: 0 0 0 1px var(--line);
        opacity: 0;
      }
      :host(:hover) .delete,
      .delete:focus-visible {
        opacity: 1;
      }
    }
  `,
})
export class DeletableRow {
  readonly delete = output();
  private readonly row = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  protected opened(): void {
    if (this.row.scrollLeft) open = this.row;
  }
}
