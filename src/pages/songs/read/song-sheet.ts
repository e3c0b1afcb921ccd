import { afterRenderEffect, Component, ElementRef, inject, input, output, untracked, viewChild } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { LongPressDirective } from '../../../components/long-press.directive';
import { TextPipe } from '../../../components/text.pipe';
import { ZoomPanDirective } from '../../../components/zoom-pan.directive';

/** Pedals send some of these keys. */
const turns: Partial<Record<string, 'previous' | 'next'>> = {
  ArrowLeft: 'previous',
  ArrowUp: 'previous',
  PageUp: 'previous',
  ArrowRight: 'next',
  ArrowDown: 'next',
  PageDown: 'next',
};

/** A music sheet on black, in place of a song's text. */
@Component({
  selector: 'song-sheet',
  host: {
    tabindex: '0',
    'data-first-focus': '',
    '[class.fullscreen]': 'fullscreen()',
    '[class.presenting]': 'presenting()',
    '(click)': 'clicked($event)',
    '(document:keydown)': 'pressed($event)',
  },
  imports: [IonIcon, LongPressDirective, TextPipe, ZoomPanDirective],
  template: `
    @if (musicsheet(); as source) {
      <img [src]="source" [alt]="title()" decoding="sync" zoom-pan (longPress)="presenterSwitchKey.emit()" />
    } @else {
      <button type="button" class="command" (click)="showLyrics.emit()">{{ 'SONGS_READ_MORE_LYRICS' | text }}</button>
    }
    @if (fullscreen()) {
      <button
        type="button"
        class="leave"
        [attr.aria-label]="'READ_MORE_DISABLE_FULLSCREEN_MODE' | text"
        (click)="leaveFullscreen.emit()"
      >
        <ion-icon name="general-close" aria-hidden="true" />
      </button>
    }
  `,
  styles: `
    :host {
      position: absolute;
      inset: var(--offset-top) 0 var(--offset-bottom);
      overflow: hidden;
      outline: none;
      background: #000;
    }
    :host(.fullscreen) {
      inset: 0;
    }
    :host(.presenting) {
      outline: 3px var(--wall-frame) var(--accent);
      outline-offset: -3px;
    }
    .command {
      position: absolute;
      inset: 40% auto auto 50%;
      translate: -50%;
    }
    .leave {
      position: absolute;
      inset: calc(8px + var(--ion-safe-area-top, 0px)) 8px auto auto;
      width: 44px;
      height: 44px;
      border: 0;
      border-radius: 50%;
      background: rgb(0 0 0 / 45%);
      color: #fff;
      font-size: 22px;
      opacity: 0.7;
      cursor: pointer;
    }
    .leave ion-icon {
      display: block;
      margin: auto;
    }
    img {
      display: block;
      width: 100%;
      height: 100%;
      object-fit: contain;
    }
  `,
})
export class SongSheet {
  readonly musicsheet = input<string>();
  readonly title = input.required<string>();
  readonly fullscreen = input.required<boolean>();
  readonly presenting = input(false);
  readonly toggleFullscreen = output<Event>();
  readonly leaveFullscreen = output();
  /** To another song's sheet, as in a book on a music stand */
  readonly turn = output<'previous' | 'next'>();
  /** Not every key has a sheet. */
  readonly showLyrics = output();
  readonly presenterSwitchKey = output();
  private readonly zoom = viewChild(ZoomPanDirective);

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  constructor() {
    const { host } = this;
    afterRenderEffect(() => {
      // Each begins whole.
      this.musicsheet();
      // So that the keys turn the sheets, unless they are needed elsewhere.
      if (this.fullscreen() || document.activeElement?.contains(host)) host.focus({ preventScroll: true });
      const zoom = this.zoom();
      untracked(() => zoom?.reset());
    });
  }

  /** In full screen nothing else is there for the keys, wherever the focus was left. */
  protected pressed(event: KeyboardEvent): void {
    const target = event.target as Element;
    const isOver = target.closest('ion-modal, ion-popover, ion-alert');
    if (this.fullscreen() ? isOver : !this.host.contains(target)) return;
    if (event.key === 'Escape') return this.leaveFullscreen.emit();
    const to = turns[event.key];
    if (!to || event.altKey || event.ctrlKey || event.metaKey) return;
    event.preventDefault();
    this.turn.emit(to);
  }

  protected clicked(event: MouseEvent): void {
    if (!(event.target as Element).closest('button')) this.toggleFullscreen.emit(event);
  }
}
