/*
 * Compares sortedInSteps with the language's own stable toSorted.
 */
import { expect, it } from 'vitest';
import { sortedInSteps } from './in-steps';

it('sorts long lists as the language does, equal items in their order', async () => {
  let seed = 1;
  const random = () => (seed = (seed * 48271) % 2147483647) % 1000;
  const items = Array.from({ length: 73_211 }, (_, position) => ({ position, value: random() }));
  // In steps of 10,000 this gives five runs, so the last has no partner in the first round; the
  // order breaks off at 15,000 and 30,000.
  const stretches = Array.from({ length: 45_000 }, (_, position) => ({ position, value: position % 15_000 }));
  const compare = (a: { value: number }, b: { value: number }) => a.value - b.value;
  for (const list of [[], items.slice(0, 3), items, stretches]) {
    expect(await sortedInSteps(list, compare)).toEqual(list.toSorted(compare));
  }
});
