import { expect, it } from 'vitest';
import { compareKeys } from './song-keys';

it('orders keys by letter, then flat, natural and sharp, then major and minor', () => {
  const rising = ['Ab', 'A', 'A-2', 'Am', 'Bb', 'C', 'Cm', 'Db', 'Dbm', 'D', 'F', 'Fm', 'F#', 'F#m', 'H'];
  expect(rising.toReversed().sort(compareKeys)).toEqual(rising);
});
