/*
 * Lists the marked verses of the page's open unit for one kind of mark, and lets the reader jump
 * to a verse, delete all marks of that kind or add them to a note. The opener supplies the page
 * and the kind through an injection token. The menu keeps no marks of its own: its computed values
 * read the page's signals, so the list follows changes made while it is open. Deleting, scrolling
 * and quoting are all handed back to the page.
 */
import { Component, computed, inject, InjectionToken, ViewEncapsulation } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { MenuHeader } from '../../menu-header';
import { SafeHtmlPipe } from '../../safe-html.pipe';
import { TextPipe } from '../../text.pipe';
import type { CategoryReadPage } from './category-read-page';
import { TextStyle } from './text-style';
import type { MarkKind } from './unit-marks';

/**
 * The kind is read once when the menu is created and stays fixed, whereas the page is read again
 * whenever its signals change.
 */
export interface OpenMarks {
  kind: MarkKind;
  page: CategoryReadPage<any>;
}

/** What the menu shows, given by the page that opens it. */
export const OPEN_MARKS = new InjectionToken<OpenMarks>('The marks of an open text');

/**
 * The record type makes the compiler demand an icon for every kind that is added.
 */
const icons: Record<MarkKind, string> = {
  annotations: 'create',
  bookmarks: 'nav-bookmarks',
  highlights: 'nav-highlights',
};

/** All annotations, bookmarks or highlights of the open text, beside it. */
@Component({
  selector: 'marks-menu',
  host: { class: 'ion-page', '[class]': 'kind' },
  imports: [IonButton, IonContent, IonIcon, IonToolbar, MenuHeader, SafeHtmlPipe, TextPipe],
  template: `
    <menu-header [title]="'SECTION_' + name | text">
      @if (marked().size) {
        <ion-button [attr.aria-label]="'GENERAL_DELETE' | text" (click)="page.markActions.removeAll(kind)">
          <ion-icon slot="icon-only" name="general-trashbin" aria-hidden="true" />
        </ion-button>
      }
      @if (marked().size) {
        <ion-toolbar class="add">
          <button type="button" class="action" (click)="addToNote()">{{ 'READ_OPTIONS_ADD_TO_NOTE' | text }}</button>
        </ion-toolbar>
      }
    </menu-header>
    <ion-content class="paper">
      <ul class="entries column" [class.show-highlights]="kind === 'highlights'" [style.font-size.px]="fontSize()">
        @for (key of verses(); track key) {
          <li>
            <button type="button" class="entry" [class]="kindOf(key)" (click)="page.scrollToVerse(key)">
              <span class="title" dir="auto">
                <span [innerHTML]="page.source(key) | safeHtml"></span>
                @if (kind === 'annotations') {
                  <span class="annotation" [innerHTML]="page.annotating.annotations().get(key)! | safeHtml"></span>
                }
              </span>
            </button>
          </li>
        }
      </ul>
      @if (!marked().size) {
        <div class="empty">
          <ion-icon [name]="icon" aria-hidden="true" />
          <p [innerHTML]="'SIDEMENU_NO_' + name | text | safeHtml"></p>
        </div>
      }
    </ion-content>
  `,
  encapsulation: ViewEncapsulation.None,
  styleUrl: './marks-menu.css',
})
export class MarksMenu {
  /**
   * Must stay the first field: the initialisers of page, kind, icon and name below depend on it,
   * and fields are set in the order they are written.
   */
  private readonly open = inject(OPEN_MARKS);
  protected readonly page = this.open.page;
  protected readonly kind = this.open.kind;
  protected readonly icon = icons[this.kind];
  /** As the keys of texts have it. */
  protected readonly name = this.kind.toUpperCase();
  protected readonly fontSize = new TextStyle().fontSize;

  /**
   * Annotations come from the page's annotating object, the other kinds from its marks under the
   * kind's own name. A set and a map both serve, because only size and has are used here; the
   * annotation's words are fetched separately in the template.
   */
  protected readonly marked = computed((): ReadonlySet<unknown> | ReadonlyMap<unknown, unknown> =>
    this.kind === 'annotations' ? this.page.annotating.annotations() : this.page.marks[this.kind](),
  );
  /** Also those of languages that the page hides. */
  protected readonly verses = computed(() =>
    [...(this.page.unit()?.verses.keys() ?? [])].filter((key) => this.marked().has(key)),
  );

  /**
   * Becomes the CSS class of the entry; an empty string adds none when the unit or the verse isn't
   * there.
   */
  protected kindOf = (key: number | string) => this.page.unit()?.verses.get(key)?.kind ?? '';

  /**
   * Nothing waits for these calls, since they open the dialog and report a failed addition
   * themselves.
   */
  protected addToNote(): void {
    const { noteOutputs } = this.page;
    if (this.kind === 'annotations') void noteOutputs.addAnnotationsToNote();
    if (this.kind === 'bookmarks') void noteOutputs.addBookmarksToNote();
    if (this.kind === 'highlights') void noteOutputs.addHighlightsToNote();
  }
}
