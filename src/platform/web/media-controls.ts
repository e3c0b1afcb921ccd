import { type MediaActions, MediaControls, type Track } from '../media';

const skipLength = 15; // seconds

const plain = (markup: string) => new DOMParser().parseFromString(markup, 'text/html').body.textContent;

/** The browser's media session, from which the system makes its controls. */
export class SessionControls extends MediaControls {
  private readonly session = 'mediaSession' in navigator ? navigator.mediaSession : undefined;

  show({ title, artist }: Track, { play, pause, seek, skip }: MediaActions): void {
    if (!this.session) return;
    const artwork = [
      { src: new URL('assets/img/app.png', document.baseURI).href, sizes: '1024x1024', type: 'image/png' },
    ];
    this.session.metadata = new MediaMetadata({ title: plain(title), artist: plain(artist), artwork });
    this.route({
      play,
      pause,
      seekto: ({ seekTime }) => seek(seekTime!),
      seekforward: () => skip(skipLength),
      seekbackward: () => skip(-skipLength),
    });
  }

  update(playing: boolean, position: number, length: number): void {
    if (!this.session) return;
    this.session.playbackState = playing ? 'playing' : 'paused';
    // The browser refuses a position past the end.
    if (length > 0) this.session.setPositionState({ duration: length, position: Math.min(position, length) });
  }

  hide(): void {
    if (!this.session) return;
    this.session.metadata = null;
    this.session.playbackState = 'none';
    this.session.setPositionState();
    this.route({});
  }

  private route(handlers: Partial<Record<MediaSessionAction, MediaSessionActionHandler>>): void {
    const actions: MediaSessionAction[] = ['play', 'pause', 'seekto', 'seekforward', 'seekbackward'];
    for (const action of actions) this.session!.setActionHandler(action, handlers[action] ?? null);
  }
}
