import { Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { ControlNamePipe, TextPipe } from '../../text.pipe';
import { WheelScrollTransformDirective } from '../../wheel-scroll-transform.directive';

/** What can be done with the selected verses. */
@Component({
  selector: 'read-options-toolbar',
  imports: [ControlNamePipe, IonIcon, TextPipe, WheelScrollTransformDirective],
  template: `
    @if (selected()) {
      <div class="row" wheelScrollTransform>
        @if (selected() === 1) {
          <button
            type="button"
            class="bookmark-verse"
            [attr.aria-label]="'bookmark' | controlName"
            (click)="bookmarkVerse.emit()"
          >
            <ion-icon name="nav-bookmarks" aria-hidden="true" />
          </button>
        }
        <button type="button" [attr.aria-label]="'link' | controlName" (click)="shareLink.emit($event)">
          <ion-icon name="link" aria-hidden="true" />
        </button>
        <button type="button" (click)="copyVerses.emit()">{{ 'READ_OPTIONS_COPY' | text }}</button>
        @if (sheet()) {
          <button type="button" (click)="shareVerses.emit($event)">{{ 'READ_OPTIONS_SHARE' | text }}</button>
        }
        @if (server()) {
          <button type="button" (click)="serveVerses.emit()">{{ 'READ_OPTIONS_PRESENT' | text }}</button>
        }
        <button type="button" (click)="copyReference.emit()">{{ 'READ_OPTIONS_COPY_REFERENCE' | text }}</button>
        @if (selected() === 1) {
          @if (parallelsVisible()) {
            <button type="button" (click)="goToParallelsPage.emit()">{{ 'READ_OPTIONS_PARALLELS' | text }}</button>
          }
          <button type="button" (click)="goToTranslationsPage.emit()">{{ 'READ_OPTIONS_TRANSLATIONS' | text }}</button>
        }
        @if (createAnnotationVisible()) {
          <button type="button" (click)="createAnnotation.emit()">{{ 'READ_OPTIONS_ANNOTATE' | text }}</button>
        }
        @if (removeAnnotationVisible()) {
          <button type="button" (click)="removeAnnotation.emit()">{{ 'READ_OPTIONS_REMOVE_ANNOTATION' | text }}</button>
        }
        <button type="button" (click)="addToNote.emit()">{{ 'READ_OPTIONS_ADD_TO_NOTE' | text }}</button>
        <button type="button" (click)="quickAppendToNote.emit()">
          {{ 'READ_OPTIONS_APPEND_TO_OPENED_NOTE' | text }}
        </button>
      </div>
    }
  `,
  styles: `
    .row {
      display: flex;
      justify-content: safe center;
      padding-inline: 6px 28px;
      border-top: 1px solid var(--line);
      overflow-x: auto;
      scrollbar-width: none;
      /* More may follow. */
      mask-image: linear-gradient(to right, #000 calc(100% - 32px), transparent);
    }
    button {
      flex: none;
      min-width: 46px;
      height: 46px;
      padding: 0 12px;
      border: 0;
      background: none;
      color: inherit;
      font: inherit;
      font-size: 15px;
      cursor: pointer;
    }
    ion-icon {
      font-size: 22px;
      vertical-align: middle;
    }
    button:focus-visible {
      outline: 2px solid currentColor;
      outline-offset: -4px;
      border-radius: 12px;
    }
  `,
})
export class ReadOptionsToolbarComponent {
  /** How many verses are selected. */
  readonly selected = input(0);
  /** Whether the device has a share sheet. */
  readonly sheet = input(false);
  /** Whether somebody would see what is presented. */
  readonly server = input(false);
  /** Whether the open text has cross references. */
  readonly parallelsVisible = input(false);
  readonly createAnnotationVisible = input(false);
  readonly removeAnnotationVisible = input(false);
  readonly bookmarkVerse = output();
  readonly shareLink = output<Event>();
  readonly copyVerses = output();
  readonly shareVerses = output<Event>();
  readonly serveVerses = output();
  readonly copyReference = output();
  readonly goToParallelsPage = output();
  readonly goToTranslationsPage = output();
  readonly addToNote = output();
  readonly quickAppendToNote = output();
  readonly createAnnotation = output();
  readonly removeAnnotation = output();
}
