import { DestroyRef, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { CategoryService } from '../../../content/category-service';
import { type CategoryKey, contentParamsKey, mayBeUnit } from '../../../services/content-address';
import { LoggerService } from '../../../services/logger';
import { GlobalPlayerService } from '../../../services/player/global-player';
import { Dialogs } from '../../navigation/dialogs';
import { Texts } from '../../text.pipe';
import { AudioControls } from './audio-controls';
import type { ReadUnit, ReadView } from './read-view';

/** Where the recording of a unit is played from. */
export interface AudioSource {
  /** Empty when there is no recording. */
  address: string;
  online: boolean;
}

/** The recording of the open text: heard while reading, and saved on this device. */
export class ReadAudio {
  private readonly player = inject(GlobalPlayerService);
  private readonly dialogs = inject(Dialogs);
  private readonly texts = inject(Texts);
  private readonly logger = inject(LoggerService);

  readonly controls = new AudioControls(this.player);
  readonly audioSource = signal('');
  readonly audioOnline = signal(true);
  readonly audioControlsVisible = signal(false);
  /** A recording's own beginning counts only for the text with which the page opens. */
  private opened = false;

  constructor(
    private readonly category: CategoryKey,
    private readonly contentService: CategoryService,
    private readonly view: ReadView,
  ) {
    this.player.activeChanged$.pipe(takeUntilDestroyed()).subscribe(() => this.controls.connectIfActive());
    contentService.contentMediaUpdated$.pipe(takeUntilDestroyed()).subscribe(({ moduleId, contentParams }) => {
      const unit = this.view.unit();
      if (!unit || (moduleId && !moduleId.includes(unit.moduleId))) return;
      if (mayBeUnit(category, contentParams, unit.params)) void this.readAgain();
    });
    inject(DestroyRef).onDestroy(() => this.controls.disconnectFromActiveMedia());
  }

  /** The saved recording, or else the online one. */
  async getAudio({ recording, moduleId, params }: ReadUnit): Promise<AudioSource> {
    if (!recording) return { address: '', online: true };
    const saved = await this.contentService.checkAudioDownloaded(moduleId, params).catch((e: unknown) => {
      this.logger.error(e);
      return false;
    });
    return saved
      ? { address: this.contentService.getAudioLocalPath(moduleId, params), online: false }
      : { address: this.contentService.getAudioOnlinePath(moduleId, params), online: true };
  }

  /** Together with the text to which it belongs. */
  show({ recording, moduleId, params }: ReadUnit, { address, online }: AudioSource): void {
    this.audioSource.set(address);
    this.audioOnline.set(online);
    if (!address) this.audioControlsVisible.set(false);
    const { category } = this;
    this.controls.setRecording(
      recording && { category, moduleId, contentParams: params, ...recording, source: address },
      this.opened ? 0 : recording?.start,
    );
    this.opened = true;
  }

  audioControlsToggle(visible: boolean): void {
    this.audioControlsVisible.set(visible);
  }

  /** Saves the recording for times without a network. */
  async audioDownload(): Promise<void> {
    const { moduleId, params } = this.view.unit()!;
    this.controls.audioPause();
    const text = this.texts.get('SETTINGS_DOWNLOADS_DOWNLOADING');
    await this.attempt(() =>
      this.dialogs.during(`${text} 0%`, (report) =>
        this.contentService.downloadMediaTranslation(moduleId, params, (percent) => report(`${text} ${percent}%`)),
      ),
    );
  }

  async audioDelete(): Promise<void> {
    const { moduleId, params } = this.view.unit()!;
    const [entry, translation] = contentParamsKey(this.category, params)!;
    this.controls.audioPause();
    await this.attempt(() => this.contentService.deleteMediaTranslation(moduleId, entry, translation));
  }

  /** Whether the recording is saved now is found out anew in any case: the service tells of each change. */
  private async attempt(change: () => Promise<void>): Promise<void> {
    try {
      await change();
    } catch (e) {
      this.logger.error(e);
      await this.dialogs.failure(e);
    }
  }

  private async readAgain(): Promise<void> {
    const unit = this.view.unit()!;
    const source = await this.getAudio(unit);
    if (this.view.unit() === unit) this.show(unit, source);
  }
}
