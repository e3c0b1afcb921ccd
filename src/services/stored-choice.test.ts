/*
 * Two StoredChoice objects over the same MemoryValues play two windows: a value set in one is read
 * by the other through the store, while notices reach only subscribers of the object that was set.
 */
import { expect, it } from 'vitest';
import { MemoryValues } from '../../tests/stand-ins/memory-values';
import { StoredChoice } from './stored-choice';

it('shares a choice with other windows', () => {
  const values = new MemoryValues();
  const [here, there] = [0, 1].map(() => new StoredChoice<boolean>(values, 'highlightsVisible', true));
  const seen: boolean[] = [];
  there.value = false;
  here.value$.subscribe((value) => seen.push(value));
  // Nothing arrives on subscribing here, so the `false` in `seen` comes from `value$` alone.
  here.changes$.subscribe((value) => seen.push(value));
  expect([here.value, seen]).toEqual([false, [false]]);
  here.value = true;
  expect([there.value, seen]).toEqual([true, [false, true, true]]);
});
