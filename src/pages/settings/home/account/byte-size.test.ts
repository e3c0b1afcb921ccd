/*
 * Checks the rounding and the edges: exactly 1e9 bytes still read as megabytes, and 0 of 0 isn't
 * NaN.
 */
import { expect, it } from 'vitest';
import { byteSize, percentage } from './byte-size';

it.each([
  [123_500_000, '123.5 MB'],
  [1_000_000_000, '1000.0 MB'],
  [1_500_000_000, '1.5 GB'],
  [0, '0.0 MB'],
])('%i bytes are %s', (bytes, text) => expect(byteSize(bytes)).toBe(text));

it('gives no share of nothing', () => {
  expect([percentage(123_500_000, 2e9), percentage(0, 0)]).toEqual(['6.2', '0.0']);
});
