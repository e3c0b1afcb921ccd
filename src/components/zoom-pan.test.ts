import { expect, it } from 'vitest';
import { zoomed } from './zoom-pan';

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
