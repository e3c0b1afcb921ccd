import { Media, type Playback, type PlaybackNotices } from '../media';

export class PageMedia extends Media {
  open(address: string, notices: PlaybackNotices): Playback {
    return new AudioElementPlayback(address, notices);
  }
}

class AudioElementPlayback implements Playback {
  private readonly audio = new Audio();
  private readonly listening = new AbortController();

  constructor(
    address: string,
    private readonly notices: PlaybackNotices,
  ) {
    const { audio } = this;
    const on = (event: string, listener: () => void) =>
      audio.addEventListener(event, listener, { signal: this.listening.signal });

    on('durationchange', () => {
      // Endless while a server doesn't tell how much it sends.
      if (Number.isFinite(audio.duration)) notices.lengthKnown(audio.duration);
    });
    on('playing', () => notices.running());
    on('pause', () => {
      if (audio.error) notices.failed(audio.error);
      else if (audio.ended) notices.ended();
      else notices.paused();
    });
    // An error leaves the element "playing". One that comes while nobody plays is met again by `play`.
    on('error', () => audio.pause());

    audio.preload = 'metadata';
    audio.src = address;
  }

  get position(): number {
    return this.audio.currentTime;
  }

  play(): void {
    if (this.audio.error) {
      const { position } = this;
      this.audio.load();
      this.seek(position);
    }
    this.audio.play().catch((e: DOMException) => {
      // Other refusals come as events too: a pause before the beginning, or an error.
      if (e.name === 'NotAllowedError') this.notices.failed(e);
    });
  }

  pause(): void {
    this.audio.pause();
  }

  seek(position: number): void {
    this.audio.currentTime = position;
  }

  release(): void {
    this.listening.abort();
    this.audio.pause();
    this.audio.removeAttribute('src');
    this.audio.load();
  }
}
