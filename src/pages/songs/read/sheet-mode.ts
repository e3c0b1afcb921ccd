import { computed, inject, signal, type WritableSignal } from '@angular/core';
import { StoredValues } from '../../../platform/values';

/** Whether a song shows its text or its music sheets, as the user has chosen for all songs. */
export class SheetMode {
  private readonly values = inject(StoredValues);
  readonly musicsheets = signal<ReadonlyMap<string, string>>(new Map());
  readonly available = computed(() => this.musicsheets().size > 0);
  readonly showMusicsheet = computed(() => !this.textShown());

  constructor(private readonly textShown: WritableSignal<boolean>) {}

  /** A song without sheets shows its text, and leaves the choice as it is. */
  show(musicsheets: ReadonlyMap<string, string>): void {
    this.musicsheets.set(musicsheets);
    this.textShown.set(!musicsheets.size || this.values.get('songsShowMusicsheet') !== '1');
  }

  choose(sheet: boolean): void {
    this.values.set('songsShowMusicsheet', sheet ? '1' : '0');
    this.textShown.set(!sheet);
  }
}
