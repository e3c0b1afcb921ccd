import { expect, it } from 'vitest';
import { GlobalPlayerService } from '../../../services/player/global-player';
import { PowerControlService } from '../../../services/power-control';
import { AudioControls } from './audio-controls';

/** A player whose recordings are 100 seconds long, and of which one can ask what was opened and where. */
function player() {
  const heard: string[] = [];
  const media = {
    open: (address: string, notices: { lengthKnown(seconds: number): void; running(): void; paused(): void }) => {
      notices.lengthKnown(100);
      const seek = (position: number) => heard.push(`${address} at ${position}`);
      return { position: 0, play: () => notices.running(), pause: () => notices.paused(), seek, release: () => {} };
    },
  };
  const controls = { show: () => {}, update: () => {}, hide: () => {} };
  const files = { available: false, address: () => '' };
  const power = new PowerControlService({ keepAwake: () => {} });
  return { heard, player: new GlobalPlayerService(media, controls, files as never, power) };
}

function controlsOf(service: GlobalPlayerService, poemNumber: number, start?: number): AudioControls {
  const controls = new AudioControls(service);
  service.activeChanged$.subscribe(() => controls.connectIfActive());
  const contentParams = { poemNumber, poemLanguageCode: 'en' };
  const source = `poem ${poemNumber}`;
  controls.setRecording({ category: 'poems', moduleId: 1, contentParams, artist: '', title: '', source }, start);
  return controls;
}

it.each([
  [14, 14, 29],
  [15, 0, 30],
  [85, 70, 100],
  [86, 71, 86],
])('from %i seconds winds back to %i and on to %i', (place, back, on) => {
  const service = player().player;
  const controls = controlsOf(service, 1);
  controls.audioPlay();
  controls.audioLocationChange(place);
  controls.audioRewind();
  expect(controls.audioLocation()).toBe(back);
  controls.audioLocationChange(place);
  controls.audioFastForward();
  expect([controls.audioLocation(), service.audioLocation]).toEqual([on, on]);
  service.loadAudio();
});

it('gives the player to the text that is played, and goes on where each was left', () => {
  const { heard, player: service } = player();
  const [one, other] = [controlsOf(service, 1, 30), controlsOf(service, 2)];
  one.audioFastForward();
  one.audioPause();
  expect([one.audioLocation(), one.audioDuration()]).toEqual([30, -1]);
  one.audioPlay();
  one.audioFastForward();
  other.audioPlay();
  expect([one.active(), one.audioPlaying(), one.audioLocation()]).toEqual([false, false, 45]);
  expect([other.active(), other.audioPlaying(), other.audioLocation()]).toEqual([true, true, 0]);
  one.audioPlay();
  expect(heard).toEqual(['poem 1 at 30', 'poem 1 at 45', 'poem 1 at 45']);
  service.loadAudio();
  expect(one.audioPlaying()).toBe(false);
});
