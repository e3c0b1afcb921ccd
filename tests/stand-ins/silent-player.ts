/*
 * Builds the real player service over media, controls and a power control that do nothing, so that
 * only the files handed in matter.
 */
import { Media, MediaControls, type Playback } from '../../src/platform/media';
import type { Files } from '../../src/platform/files';
import { GlobalPlayerService } from '../../src/services/player/global-player';
import { PowerControlService } from '../../src/services/power-control';

class SilentMedia extends Media {
  open(): Playback {
    // The position stays 0 whatever is called, so nothing ever plays to its end.
    return { position: 0, play: () => {}, pause: () => {}, seek: () => {}, release: () => {} };
  }
}

class NoControls extends MediaControls {
  show(): void {}
  update(): void {}
  hide(): void {}
}

/** The player without a sound, for tests of what it is given to play. */
export const silentPlayer = (files: Files) =>
  new GlobalPlayerService(new SilentMedia(), new NoControls(), files, new PowerControlService({ keepAwake: () => {} }));
