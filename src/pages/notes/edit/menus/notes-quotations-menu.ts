/*
 * Lists the quotations that NoteOutline gives, scrolls to one when it is tapped, and lets the user
 * drag them into another order. The component holds no list of its own: it reads the signals of
 * the outline and hands each action back to it. A drag therefore goes through the outline, and the
 * rows follow once its quotations change. Rows are known by their index alone, which is also what
 * scrolling and moving pass on.
 */
import { Component, computed, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonReorder } from '@ionic/angular/ion-reorder';
import { IonReorderGroup } from '@ionic/angular/ion-reorder-group';
import { TextStyle } from '../../../../components/category/read/text-style';
import { MenuHeader } from '../../../../components/menu-header';
import { SafeHtmlPipe } from '../../../../components/safe-html.pipe';
import { TextPipe } from '../../../../components/text.pipe';
import { NoteOutline } from '../note-outline';

/** The quotations of the open note, to go to and to put in another order. */
@Component({
  selector: 'notes-quotations-menu',
  host: { class: 'ion-page' },
  imports: [IonContent, IonIcon, IonReorder, IonReorderGroup, MenuHeader, SafeHtmlPipe, TextPipe],
  template: `
    <menu-header [title]="'NOTES_EDIT_QUOTATIONS' | text">
      @if (canReorder()) {
        @if (outline.reordering()) {
          <button type="button" class="action" (click)="outline.endReorder()">
            {{ 'NOTES_EDIT_QUOTATIONS_DONE' | text }}
          </button>
        } @else {
          <button type="button" class="action" (click)="outline.startReorder()">
            {{ 'NOTES_EDIT_QUOTATIONS_REARRANGE' | text }}
          </button>
        }
      }
    </menu-header>
    <ion-content class="paper">
      <ion-reorder-group
        class="entries column"
        role="list"
        [style.font-size.px]="fontSize()"
        [disabled]="!outline.reordering()"
        (ionReorderEnd)="moved($event)"
      >
        @for (quotation of outline.quotations(); track $index) {
          <div role="listitem" class="item" [class]="quotation.category">
            <button type="button" class="entry" (click)="outline.scrollToQuotation($index)">
              <span class="title" [innerHTML]="quotation.reference | safeHtml"></span>
            </button>
            @if (outline.reordering()) {
              <ion-reorder />
            }
          </div>
        } @empty {
          <div class="empty">
            <ion-icon name="quote" aria-hidden="true" />
            <p>{{ 'NOTES_EDIT_NO_QUOTATIONS' | text }}</p>
          </div>
        }
      </ion-reorder-group>
    </ion-content>
  `,
  styles: `
    ion-reorder-group {
      display: block;
    }
    .item {
      display: flex;
      align-items: center;
      background: var(--paper);
    }
    .item::before {
      content: '';
      flex: none;
      align-self: stretch;
      width: 4px;
      margin-block: 8px;
      border-radius: 2px;
      background: var(--sign);
    }
    .entry {
      padding-inline-start: 12px;
      font-size: inherit;
    }
    .bible {
      --sign: #d07034;
    }
    .message {
      --sign: #ceb710;
    }
    .kor {
      --sign: #5ebf8e;
    }
    .songs {
      --sign: #41a9de;
    }
    .poems {
      --sign: #9e64c4;
    }
  `,
})
export class NotesQuotationsMenu {
  /**
   * Holds the state this menu shows: the quotations, whether the note is in edit mode and whether
   * reordering is on. The last one enables the group and brings the handles into the rows.
   */
  protected readonly outline = inject(NoteOutline);
  protected readonly fontSize = new TextStyle().fontSize;
  /**
   * A single quotation has no other place to go to, so the button for rearranging needs at least
   * two, and edit mode besides.
   */
  protected readonly canReorder = computed(() => this.outline.editMode() && this.outline.quotations().length > 1);

  /**
   * Ionic waits for complete before it ends the drag, so it is called even if nothing has moved.
   * With false, Ionic leaves the order of the elements alone. That matters because the rows are
   * tracked by index: Angular keeps the elements and fills in new contents, so rows moved by Ionic
   * as well would show the wrong order.
   */
  protected moved({ detail }: CustomEvent<{ from: number; to: number; complete: (data: false) => void }>): void {
    // The list is drawn anew from the note.
    detail.complete(false);
    // A row dropped where it was leaves the note untouched. Otherwise both indexes go on as they
    // are: dragging the third quotation to the top gives from 2 and to 0.
    if (detail.from !== detail.to) this.outline.reorderQuotations(detail);
  }
}
