/*
 * Checks how durations are rounded and carried into minutes and hours, and that a date follows the
 * time zone of the process.
 */
import { afterEach, expect, it } from 'vitest';
import { formatDuration, localDateString } from './time';

const zone = process.env.TZ;
afterEach(() => void (process.env.TZ = zone));

it.each([
  [0, '0:00:00'],
  [59.4, '0:00:59'],
  [59.5, '0:01:00'],
  [3725, '1:02:05'],
  [36000, '10:00:00'],
])('writes %d seconds as %s', (seconds, text) => expect(formatDuration(seconds)).toBe(text));

// The second instant is 21:00 UTC on 30 June, which is already midnight of 1 July in Vilnius.
it.each([
  ['America/New_York', 0, '1969-12-31'],
  ['Europe/Vilnius', 1_751_317_200, '2025-07-01'],
  ['UTC', 1_751_317_200, '2025-06-30'],
])('tells the date in %s', (TZ, seconds, date) => {
  process.env.TZ = TZ;
  expect(localDateString(seconds)).toBe(date);
});
