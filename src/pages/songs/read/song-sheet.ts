import { Component, effect, input, output, untracked, viewChild } from '@angular/core';
import { LongPressDirective } from '../../../components/long-press.directive';
import { ZoomPanDirective } from '../../../components/zoom-pan.directive';

/** A music sheet on black, in place of a song's text. */
@Component({
  selector: 'song-sheet',
  host: { '[class.fullscreen]': 'fullscreen()', '[class.presenting]': 'presenting()', '(click)': 'clicked($event)' },
  imports: [LongPressDirective, ZoomPanDirective],
  template: `
    @if (musicsheet(); as source) {
      <img [src]="source" [alt]="title()" decoding="sync" zoom-pan (longPress)="presenterSwitchKey.emit()" />
    }
  `,
  styles: `
    :host {
      position: absolute;
      inset: var(--offset-top) 0 var(--offset-bottom);
      overflow: hidden;
      background: #000;
    }
    :host(.fullscreen) {
      inset: 0;
    }
    :host(.presenting) {
      box-shadow: inset 0 0 0 3px var(--accent);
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
  readonly presenterSwitchKey = output();
  private readonly zoom = viewChild(ZoomPanDirective);
  /** With it the reader has asked for more. */
  private tap?: MouseEvent;

  constructor() {
    effect(() => {
      const full = this.fullscreen();
      this.musicsheet();
      const zoom = this.zoom();
      untracked(() => {
        zoom?.reset();
        // Once the bars are gone.
        if (full) requestAnimationFrame(() => zoom?.fill(this.tap && { x: this.tap.clientX, y: this.tap.clientY }));
      });
    });
  }

  protected clicked(event: MouseEvent): void {
    this.tap = event;
    this.toggleFullscreen.emit(event);
  }
}
