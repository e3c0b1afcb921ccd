/** What a recording tells while it is open. */
export interface PlaybackNotices {
  lengthKnown(seconds: number): void;
  running(): void;
  paused(): void;
  /** Played to its end, and no longer running. */
  ended(): void;
  /** Playing was asked for and can't begin or go on; it is no longer running. */
  failed(error: unknown): void;
}

/** One open recording. Positions are seconds. */
export interface Playback {
  readonly position: number;
  /** From the position reached or sought; also tries again after a failure. */
  play(): void;
  pause(): void;
  seek(position: number): void;
  /** Frees the recording, which gives no notice any more. */
  release(): void;
}

export abstract class Media {
  abstract open(address: string, notices: PlaybackNotices): Playback;
}

/** Both may carry markup. */
export interface Track {
  title: string;
  artist: string;
}

/** What the user asks for through the system's controls. */
export interface MediaActions {
  play(): void;
  pause(): void;
  seek(position: number): void;
  /** By so many seconds, backwards when negative. */
  skip(seconds: number): void;
}

/** The system's own controls of what plays: on the lock screen, in the notifications, on a headset. */
export abstract class MediaControls {
  abstract show(track: Track, actions: MediaActions): void;
  /** A negative length is unknown. */
  abstract update(playing: boolean, position: number, length: number): void;
  abstract hide(): void;
}
