import { Component, input, output } from '@angular/core';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { LongPressDirective } from '../../../components/long-press.directive';
import { TextPipe } from '../../../components/text.pipe';
import { WheelScrollTransformDirective } from '../../../components/wheel-scroll-transform.directive';

/** Chooses the languages of a song, and the key in which it is sung. */
@Component({
  selector: 'song-filters',
  imports: [IonToolbar, LongPressDirective, TextPipe, WheelScrollTransformDirective],
  template: `
    <ion-toolbar>
      <div class="chips" wheelScrollTransform>
        <button type="button" class="chip" [attr.aria-pressed]="!shown().length" (click)="toggleLanguage.emit('all')">
          {{ 'SONGS_READ_ALL' | text }}
        </button>
        @for (language of languages(); track language) {
          <button
            type="button"
            class="chip"
            [attr.aria-pressed]="shown().includes(language)"
            (click)="toggleLanguage.emit(language)"
          >
            {{ language.toUpperCase() }}
          </button>
        }
        @if (keys().length) {
          <hr />
        }
        @for (key of keys(); track key) {
          <button
            type="button"
            class="chip key"
            [attr.aria-pressed]="key === songKey()"
            (click)="toggleKey.emit(key)"
            (longPress)="presenterSwitchKey.emit(key)"
          >
            {{ key }}
          </button>
        }
      </div>
    </ion-toolbar>
  `,
})
export class SongFilters {
  readonly languages = input.required<readonly string[]>();
  /** Empty for all. */
  readonly shown = input.required<readonly string[]>();
  /** Those to choose from: only sheets depend on them. */
  readonly keys = input.required<readonly string[]>();
  readonly songKey = input<string>();
  readonly toggleLanguage = output<string>();
  readonly toggleKey = output<string>();
  /** For those who sing from the wall. */
  readonly presenterSwitchKey = output<string>();
}
