import { computed, inject, signal, type WritableSignal } from '@angular/core';
import { SongsService } from '../../../content/songs/songs-service';

/** Whether a song shows its text or its music sheets, as the user has chosen for all songs. */
export class SheetMode {
  private readonly songs = inject(SongsService);
  readonly musicsheets = signal<ReadonlyMap<string, string>>(new Map());
  readonly available = computed(() => this.musicsheets().size > 0);
  readonly showMusicsheet = computed(() => !this.textShown());

  constructor(private readonly textShown: WritableSignal<boolean>) {}

  /** A song without sheets shows its text, and leaves the choice as it is. */
  show(musicsheets: ReadonlyMap<string, string>): void {
    this.musicsheets.set(musicsheets);
    this.textShown.set(!musicsheets.size || !this.songs.showMusicsheet);
  }

  choose(sheet: boolean): void {
    this.songs.showMusicsheet = sheet;
    this.textShown.set(!sheet);
  }
}
