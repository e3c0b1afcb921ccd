/*
 * Checks the arithmetic of zooming and moving with plain numbers, without a DOM.
 */
import { expect, it } from 'vitest';
import { fitted, whole, zoomed } from './zoom-pan';

/**
 * The odd width tests the rounding: at 2.5 the overhang on each side is (752.5 - 301) / 2 =
 * 225.75, which becomes 226.
 */
const size = { width: 301, height: 200 };
const still = { x: 0, y: 0 };

it('holds a picture inside its frame, and puts it back when it is pinched small', () => {
  const untouched = { x: 0, y: 0, scale: 1 };
  expect(zoomed(untouched, { x: 50, y: 0 }, 1, size)).toEqual(untouched);
  const large = zoomed(untouched, still, 2.5, size);
  expect(zoomed(large, { x: 900, y: -900 }, 1, size)).toEqual({ x: 226, y: -150, scale: 2.5 });
  expect(zoomed(large, still, 10, size).scale).toBe(4);
  expect(zoomed({ x: 226, y: 0, scale: 2.5 }, still, 0.1, size)).toEqual({ x: 0, y: 0, scale: 0.999 });
});

it('keeps the place under the fingers, and a picture lower than its frame in the middle', () => {
  const frame = { width: 400, height: 800 };
  const picture = fitted({ width: 900, height: 300 }, frame);
  // The picture fits at 400 by 133.3. Doubled, it is still lower than 800, so y stays 0, while x
  // becomes -100 + 100 * 2 = 100.
  const large = zoomed(whole, still, 2, frame, { picture, around: { x: -100, y: -60 } });
  expect(large).toEqual({ x: 100, y: 0, scale: 2 });
  expect(zoomed(large, { x: 20, y: 300 }, 1, frame, { picture })).toEqual({ x: 120, y: 0, scale: 2 });
});
