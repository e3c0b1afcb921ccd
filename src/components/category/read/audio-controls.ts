import { signal } from '@angular/core';
import { merge, type Subscription } from 'rxjs';
import { type CategoryKey, type ContentParams, unitKey } from '../../../services/content-address';
import type { GlobalPlayerService } from '../../../services/player/global-player';

/** What the player gets when the open text's recording is played. */
export interface UnitRecording {
  category: CategoryKey;
  moduleId: number;
  contentParams: ContentParams;
  artist: string;
  title: string;
  source: string;
}

/** Seconds. */
const step = 15;

/**
 * The controls of one text's recording. While the player holds it they are connected and follow the player; while it
 * holds another one, or none, they keep a position of their own, with which the next play begins. In seconds.
 */
export class AudioControls {
  readonly active = signal(false);
  /** -1 until it is known. */
  readonly audioDuration = signal(-1);
  readonly audioPlaying = signal(false);
  readonly audioLocation = signal(0);
  private recording?: UnitRecording;
  private following?: Subscription;

  constructor(private readonly player: GlobalPlayerService) {}

  /** Takes the controls over to a recording; one that was never heard begins at `start`. */
  setRecording(recording: UnitRecording | undefined, start = 0): void {
    const before = this.recording;
    this.recording = recording;
    if (this.connectIfActive() || (recording && before && key(recording) === key(before))) return;
    this.setAudio(start);
  }

  /** Follows the player when it holds this recording, and lets go of it when not. */
  connectIfActive(): boolean {
    const holds = this.isHeld();
    if (holds) this.connectToActiveMedia();
    else this.disconnectFromActiveMedia();
    return holds;
  }

  connectToActiveMedia(): void {
    const follow = () => {
      // The player tells the position of the next recording before it tells that it holds another.
      if (!this.isHeld()) return;
      this.audioDuration.set(this.player.audioDuration);
      this.audioPlaying.set(this.player.audioPlaying);
      this.audioLocation.set(this.player.audioLocation);
    };
    follow();
    this.following?.unsubscribe();
    const { durationChanged$, playingChanged$, locationChanged$ } = this.player;
    this.following = merge(durationChanged$, playingChanged$, locationChanged$).subscribe(follow);
    this.active.set(true);
  }

  private isHeld(): boolean {
    const { recording, player } = this;
    return !!recording && player.isActive(recording.category, recording.moduleId, recording.contentParams);
  }

  /** The last length and position stay. */
  disconnectFromActiveMedia(): void {
    this.following?.unsubscribe();
    this.active.set(false);
    this.audioPlaying.set(false);
  }

  setAudio(location = 0): void {
    this.audioDuration.set(-1);
    this.audioLocation.set(location);
  }

  audioPlay(): void {
    if (!this.active() && this.recording) {
      const { category, moduleId, contentParams, artist, title, source } = this.recording;
      const place = [this.audioDuration(), this.audioLocation()] as const;
      this.player.loadAudio(category, moduleId, contentParams, artist, title, source, ...place);
    }
    this.player.audioPlay();
  }

  audioPause(): void {
    if (this.active()) this.player.audioPause();
  }

  audioRewind(): void {
    if (this.audioLocation() >= step) this.audioLocationChange(this.audioLocation() - step);
  }

  audioFastForward(): void {
    if (this.audioDuration() - this.audioLocation() >= step) this.audioLocationChange(this.audioLocation() + step);
  }

  audioLocationChange(location: number): void {
    if (this.audioDuration() < 0) return;
    this.audioLocation.set(location);
    if (this.active()) this.player.audioSeek(location);
  }

  /** The user takes hold of the position; `audioEndSeek` lets go of it. */
  audioStartSeek(): void {
    if (this.active() && this.audioDuration() >= 0) this.player.audioStartSeek();
  }

  audioEndSeek(): void {
    if (this.active() && this.audioDuration() >= 0) this.player.audioEndSeek();
  }
}

const key = ({ category, moduleId, contentParams }: UnitRecording) => unitKey(category, moduleId, contentParams);
