/*
 * Drives GlobalPlayerService through a fake machine that writes the calls it gets and the player's
 * notices into one log, so that their order can be compared. Each test starts with 'first' loaded
 * at second 95 of 120.
 */
import { beforeEach, expect, test } from 'vitest';
import { Media, MediaControls, type MediaActions, type PlaybackNotices } from '../../platform/media';
import { NoFiles } from '../../platform/web/absent';
import type { CategoryKey, ContentParams } from '../content-address';
import { PowerControlService } from '../power-control';
import { GlobalPlayerService } from './global-player';

/** A machine that notes what is asked of it, and plays and pauses at once. */
function listeningMachine() {
  const log: string[] = [];
  const machine = { log, actions: undefined as MediaActions | undefined, notices: undefined! as PlaybackNotices };
  class LoggedMedia extends Media {
    open(address: string, notices: PlaybackNotices) {
      log.push(`open ${address}`);
      // Kept so that a test can report events itself, as the setup does with lengthKnown.
      machine.notices = notices;
      return {
        position: 0,
        play: () => notices.running(),
        pause: () => notices.paused(),
        seek: (position: number) => log.push(`seek ${position}`),
        release: () => log.push(`release ${address}`),
      };
    }
  }
  class LoggedControls extends MediaControls {
    show = (_: unknown, actions: MediaActions) => (machine.actions = actions);
    update() {}
    hide() {}
  }
  const power = new PowerControlService({ keepAwake: (on) => log.push(`awake ${on}`) });
  const player = new GlobalPlayerService(new LoggedMedia(), new LoggedControls(), new NoFiles(), power);
  // The title is read when the notice arrives, so the log shows whether it had already changed by
  // then.
  player.activeChanged$.subscribe(() => log.push(`active ${player.activeContentTitle}`));
  player.playingChanged$.subscribe((playing) => log.push(`playing ${playing}`));
  player.locationChanged$.subscribe((location) => log.push(`location ${location}`));
  return Object.assign(machine, { player });
}

const song = (songNumber: number, more = {}) => ({ songNumber, songLanguageCode: 'en', ...more });
let machine: ReturnType<typeof listeningMachine>;

const load = (title: string, location = 0) =>
  machine.player.loadAudio('songs', 1, song(7), '', title, `${title}.mp3`, -1, location);

beforeEach(() => {
  machine = listeningMachine();
  load('first', 95);
  machine.notices.lengthKnown(120);
});

test('another recording is announced only when the one that played is stopped and freed', () => {
  const { player, log } = machine;
  player.audioPlay();
  // Emptied so that the comparison holds only what the next call causes.
  log.length = 0;
  load('second');
  expect(log).toEqual([
    'awake false',
    'playing false',
    'release first.mp3',
    'location 0',
    'active second',
    'open second.mp3',
  ]);
  log.length = 0;
  // Without arguments nothing takes the place of the old recording: it is freed and the title
  // becomes undefined.
  player.loadAudio();
  expect(log).toEqual(['release second.mp3', 'active undefined']);
});

test('a new source goes on at the place reached, and waits for the user', () => {
  const { player, log } = machine;
  player.audioPlay();
  player.audioStartSeek();
  player.audioSeek(100);
  player.audioBeforeSourceChange();
  player.audioSource = 'saved';
  log.length = 0;
  player.audioAfterSourceChange();
  player.audioEndSeek();
  // No 'playing true' appears, although the recording was playing before the drag: the new source
  // stays paused.
  expect(log).toEqual(['open saved', 'seek 100', 'seek 100']);
});

// A skip that would leave the recording does nothing: 105 + 15 lands on 120 and counts, 106 + 15 =
// 121 stays at 106. With a length of -1, going back still works.
test.each([
  [95, 120, 15, 110],
  [105, 120, 15, 120],
  [106, 120, 15, 106],
  [15, 120, -15, 0],
  [14, 120, -15, 14],
  [95, -1, -15, 80],
])('from second %i of %i, skipping %i seconds leads to %i', (from, length, by, to) => {
  // Playback starts before actions is read, since that stays undefined until the player calls
  // show.
  const { player, actions } = (machine.player.audioPlay(), machine);
  player.audioDuration = length;
  player.audioSeek(from);
  actions!.skip(by);
  expect(player.audioLocation).toBe(to);
});

// Dragging pauses in each case. Letting go resumes only what had been playing, and at the end,
// 120, the player goes back to 0 and stays paused.
test.each([
  { playing: true, to: 110, after: [110, true] },
  { playing: false, to: 110, after: [110, false] },
  { playing: true, to: 120, after: [0, false] },
])('dragged to $to of 120 while playing is $playing', ({ playing, to, after }) => {
  const { player } = machine;
  if (playing) player.audioPlay();
  player.audioStartSeek();
  player.audioSeek(to);
  expect(player.audioPlaying).toBe(false);
  player.audioEndSeek();
  expect([player.audioLocation, player.audioPlaying]).toEqual(after);
});

// Category, module, number and language decide; a key or a verse among the parameters makes no
// difference.
test.each<[CategoryKey, number, ContentParams, boolean]>([
  ['songs', 1, song(7), true],
  ['songs', 1, song(7, { songKey: 'G', verseNumber: 'en-2' }), true],
  ['songs', 1, song(8), false],
  ['songs', 1, song(7, { songLanguageCode: 'de' }), false],
  ['songs', 2, song(7), false],
  ['poems', 1, { poemNumber: 7, poemLanguageCode: 'en' }, false],
])('of %s, module %i, %o the loaded recording is: %s', (category, moduleId, contentParams, active) => {
  expect(machine.player.isActive(category, moduleId, contentParams)).toBe(active);
});
