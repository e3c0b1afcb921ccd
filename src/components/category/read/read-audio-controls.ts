import { Component, computed, inject, input, output, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { BrowserService } from '../../../services/browser';
import { formatDuration } from '../../../services/time';
import { ControlNamePipe, TextPipe } from '../../text.pipe';
import type { AudioControls } from './audio-controls';

/** The player of the open text, below the title. */
@Component({
  selector: 'read-audio-controls',
  imports: [ControlNamePipe, IonIcon, TextPipe],
  host: { class: 'audio-controls' },
  templateUrl: './read-audio-controls.html',
  styleUrl: './read-audio-controls.css',
})
export class ReadAudioControlsComponent {
  readonly controls = input.required<AudioControls>();
  /** Whether the recording still comes from the network. */
  readonly audioOnline = input.required<boolean>();
  readonly audioDownload = output();
  readonly audioDelete = output();
  readonly hide = output();

  protected readonly browser = inject(BrowserService).browser;
  /** Shows the time that is left instead of the time that has gone. */
  protected readonly locationReverse = signal(false);
  protected readonly location = computed(() => {
    const { audioDuration, audioLocation } = this.controls();
    if (audioDuration() < 0) return unknown;
    // The player's position is rounded and can pass the end.
    const left = Math.max(0, audioDuration() - audioLocation());
    return this.locationReverse() ? `-${formatDuration(left)}` : formatDuration(audioLocation());
  });
  protected readonly duration = computed(() => {
    const seconds = this.controls().audioDuration();
    return seconds < 0 ? unknown : formatDuration(seconds);
  });
  protected readonly share = computed(() => {
    const { audioDuration, audioLocation } = this.controls();
    return audioDuration() > 0 ? Math.min(1, audioLocation() / audioDuration()) : 0;
  });

  /** The pointer stays with the knob, wherever it is let go. */
  protected grasp({ target, pointerId }: PointerEvent): void {
    (target as Element).setPointerCapture(pointerId);
    this.controls().audioStartSeek();
  }

  protected toggleLocationMode(): void {
    this.locationReverse.update((reverse) => !reverse);
  }
}

const unknown = '-:--:--';
