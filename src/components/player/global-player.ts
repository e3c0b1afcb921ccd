/*
 * Draws a playback bar from the state of the shared player service and sends taps on its button
 * back to it. The component keeps no playback state of its own: the service's streams become
 * signals, the template reads these, and a tap only calls the service, so the button changes when
 * the service reports it. Failed playback takes another path, from the service to a dialog.
 */
import { Component, inject } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { IonIcon } from '@ionic/angular/ion-icon';
import { map } from 'rxjs';
import { NoAnswer } from '../../platform/network';
import { GlobalPlayerService } from '../../services/player/global-player';
import { formatDuration } from '../../services/time';
import { Dialogs } from '../navigation/dialogs';
import { SafeHtmlPipe } from '../safe-html.pipe';
import { ControlNamePipe } from '../text.pipe';

/** What is loaded for listening, on whichever screen, with its place and one button. */
@Component({
  selector: 'global-player',
  imports: [ControlNamePipe, IonIcon, SafeHtmlPipe],
  template: `
    @if (loaded()) {
      <div class="bar">
        @if (audioPlaying()) {
          <button type="button" [attr.aria-label]="'pause' | controlName" (click)="player.audioPause()">
            <ion-icon name="pause" aria-hidden="true" />
          </button>
        } @else {
          <button type="button" [attr.aria-label]="'play' | controlName" (click)="player.audioPlay()">
            <ion-icon name="play" aria-hidden="true" />
          </button>
        }
        <div class="recording">
          <h2>{{ audioLocationFormatted() }}</h2>
          <p [innerHTML]="activeContentTitle() | safeHtml"></p>
        </div>
      </div>
    }
  `,
  styles: `
    .bar {
      display: flex;
      align-items: center;
      gap: 12px;
      padding: 10px 16px calc(10px + var(--ion-safe-area-bottom)) calc(16px + var(--ion-safe-area-left));
      border-top: 1px solid var(--menu-line);
      background: var(--menu-raised);
    }
    button {
      display: flex;
      flex: none;
      align-items: center;
      justify-content: center;
      width: 44px;
      height: 44px;
      border: 0;
      border-radius: 50%;
      background: var(--ion-color-primary);
      color: var(--ion-color-primary-contrast);
      font-size: 20px;
      cursor: pointer;
    }
    button:focus-visible {
      outline: 2px solid var(--ion-color-primary);
      outline-offset: 2px;
    }
    .recording {
      min-width: 0;
    }
    h2 {
      margin: 0;
      font-size: 16px;
      font-weight: 600;
      font-variant-numeric: tabular-nums;
    }
    p {
      margin: 2px 0 0;
      overflow: hidden;
      font-size: 13px;
      color: var(--ion-color-medium);
      text-overflow: ellipsis;
      white-space: nowrap;
    }
  `,
})
export class GlobalPlayerComponent {
  protected readonly player = inject(GlobalPlayerService);
  private readonly dialogs = inject(Dialogs);

  /**
   * Serves only as a cue: both signals below ignore the emitted value and read the service's
   * fields at that moment, so these must be set before it emits. It has to stand above them, since
   * field initializers run in order.
   */
  private readonly active$ = this.player.activeChanged$;
  /**
   * Undefined until the first emission, which hides the bar just as a falsy category does.
   */
  protected readonly loaded = toSignal(this.active$.pipe(map(() => Boolean(this.player.activeCategory))));
  protected readonly activeContentTitle = toSignal(this.active$.pipe(map(() => this.player.activeContentTitle ?? '')), {
    initialValue: '',
  });
  /**
   * Without a value yet it is undefined, so the play button shows.
   */
  protected readonly audioPlaying = toSignal(this.player.playingChanged$);
  protected readonly audioLocationFormatted = toSignal(this.player.locationChanged$.pipe(map(formatDuration)));

  constructor() {
    // Without an argument `takeUntilDestroyed` needs an injection context, so this subscription
    // belongs in the constructor; it ends with the component.
    this.player.playingFailed$.pipe(takeUntilDestroyed()).subscribe(() => {
      // With `audioOnline` true the dialog gets a `NoAnswer`; with false it gets that false
      // itself, not an error.
      void this.dialogs.failure(this.player.audioOnline && new NoAnswer());
    });
  }
}
