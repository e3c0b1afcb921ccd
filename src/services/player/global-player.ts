import { Subject } from 'rxjs';
import type { Files } from '../../platform/files';
import type { Media, MediaControls, Playback } from '../../platform/media';
import { type CategoryKey, type ContentParams, contentParamsKey } from '../content-address';
import type { PowerControlService } from '../power-control';

/**
 * Plays one recording at a time, whichever screen loaded it. Positions and lengths are seconds.
 *
 * `audioSource` is an address that the page can play: the online one, or `Files.address` of a saved recording.
 */
export class GlobalPlayerService {
  activeCategory?: CategoryKey;
  activeModuleId?: number;
  activeContentParams?: ContentParams;
  activeArtist?: string;
  activeContentTitle?: string;

  audioSource = '';
  /** -1 until it is known. */
  audioDuration = -1;
  audioLocation = 0;
  audioPlaying = false;
  audioPlayedBeforeSeek = false;

  readonly activeChanged$ = new Subject<void>();
  readonly durationChanged$ = new Subject<number>();
  readonly playingChanged$ = new Subject<boolean>();
  readonly locationChanged$ = new Subject<number>();
  /** Playing was asked for and can't begin or go on. */
  readonly playingFailed$ = new Subject<void>();

  private audioFile?: Playback;
  private positionTimer?: ReturnType<typeof setInterval>;

  constructor(
    private readonly media: Media,
    private readonly controls: MediaControls,
    private readonly files: Files,
    private readonly power: PowerControlService,
  ) {}

  /** Whether the source needs the network. */
  get audioOnline(): boolean {
    return !this.files.available || !this.audioSource.startsWith(this.files.address(''));
  }

  /** Without arguments, unloads. */
  loadAudio(): void;
  loadAudio(
    category: CategoryKey,
    moduleId: number,
    contentParams: ContentParams,
    artist: string,
    title: string,
    source: string,
    duration: number,
    location: number,
  ): void;
  loadAudio(
    category?: CategoryKey,
    moduleId?: number,
    contentParams?: ContentParams,
    artist = '',
    title?: string,
    source = '',
    duration = -1,
    location = 0,
  ): void {
    this.audioBeforeSourceChange();
    this.activeCategory = category;
    this.activeModuleId = moduleId;
    this.activeContentParams = contentParams;
    this.activeArtist = artist;
    this.activeContentTitle = title;
    this.audioSource = source;
    this.audioDuration = duration;
    this.audioLocation = location;
    if (category) this.locationChanged$.next(location);
    this.activeChanged$.next();
    this.audioAfterSourceChange();
  }

  /** Whether the recording of this unit of content is the loaded one; verse and display fields don't matter. */
  isActive(category: CategoryKey, moduleId: number, contentParams: ContentParams): boolean {
    if (category !== this.activeCategory || moduleId !== this.activeModuleId) return false;
    const [first, second] = contentParamsKey(category, contentParams)!;
    const active = contentParamsKey(category, this.activeContentParams!)!;
    return first === active[0] && second === active[1];
  }

  audioPlay(): void {
    this.audioFile?.play();
  }

  audioPause(): void {
    this.audioFile?.pause();
  }

  audioSeek(location: number): void {
    this.audioLocation = location;
    this.locationChanged$.next(location);
    this.audioFile?.seek(location);
    if (this.audioFile) this.controls.update(this.audioPlaying, location, this.audioDuration);
  }

  /** A drag of the position begins; `audioSeek` follows it. */
  audioStartSeek(): void {
    if (!this.audioPlaying) return;
    this.audioPlayedBeforeSeek = true;
    this.audioPause();
  }

  audioEndSeek(): void {
    const resume = this.audioPlayedBeforeSeek;
    this.audioPlayedBeforeSeek = false;
    this.audioFile?.seek(this.audioLocation);
    if (!resume) return;
    // A recording at its end would begin anew.
    if (this.audioDuration > 0 && this.audioLocation >= this.audioDuration) this.audioSeek(0);
    else this.audioPlay();
  }

  /** Stops and frees the recording, so that its file can go or `audioSource` be replaced; the place is kept. */
  audioBeforeSourceChange(): void {
    if (!this.audioFile) return;
    this.stopped();
    this.controls.hide();
    this.audioFile.release();
    this.audioFile = undefined;
    this.audioPlayedBeforeSeek = false;
  }

  /** Opens `audioSource` at the place kept, without playing it. */
  audioAfterSourceChange(): void {
    this.audioBeforeSourceChange();
    if (!this.audioSource) return;
    this.audioFile = this.media.open(this.audioSource, {
      lengthKnown: (length) => {
        this.audioDuration = length;
        this.durationChanged$.next(length);
      },
      running: () => this.started(),
      paused: () => this.stopped(),
      ended: () => {
        this.stopped();
        this.audioSeek(0);
      },
      failed: (e) => {
        this.stopped();
        console.error('The recording can not be played', e);
        this.playingFailed$.next();
      },
    });
    if (this.audioLocation > 0) this.audioFile.seek(this.audioLocation);
  }

  private started(): void {
    if (this.audioPlaying) return;
    this.audioPlaying = true;
    this.power.enable(this);
    this.controls.show(
      { title: this.activeContentTitle ?? '', artist: this.activeArtist ?? '' },
      {
        play: () => this.audioPlay(),
        pause: () => this.audioPause(),
        seek: (location) => this.audioSeek(location),
        skip: (seconds) => this.skip(seconds),
      },
    );
    this.playingChanged$.next(true);
    this.positionTimer = setInterval(() => this.readPosition(), 1000);
  }

  private stopped(): void {
    if (!this.audioPlaying) return;
    clearInterval(this.positionTimer);
    this.audioPlaying = false;
    this.power.disable(this);
    this.controls.update(false, this.audioLocation, this.audioDuration);
    this.playingChanged$.next(false);
  }

  private readPosition(): void {
    const { position } = this.audioFile!;
    this.audioLocation = Math.round(position);
    this.locationChanged$.next(this.audioLocation);
    this.controls.update(true, position, this.audioDuration);
  }

  private skip(seconds: number): void {
    const location = this.audioLocation + seconds;
    // The length of a recording may never become known.
    if (seconds < 0 ? location >= 0 : location <= this.audioDuration) this.audioSeek(location);
  }
}
