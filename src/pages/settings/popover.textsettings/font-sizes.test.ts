import { expect, it } from 'vitest';
import { largerFont, smallerFont } from './font-sizes';

it('changes the size step by step, and stops at both ends', () => {
  const walk = (size: number, step: (size: number) => number) => {
    const sizes = [size];
    while (step(sizes.at(-1)!) !== sizes.at(-1)) sizes.push(step(sizes.at(-1)!));
    return sizes;
  };
  expect(walk(16, largerFont)).toEqual([16, 17, 19, 21, 23, 25, 27, 29, 31, 33, 35, 37]);
  expect(walk(35, (size) => largerFont(size, true))).toEqual([35, 37, 39, 41]);
  expect(walk(19, smallerFont)).toEqual([19, 17, 15, 14, 13, 12, 11, 10]);
});
