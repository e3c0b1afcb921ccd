/*
 * Pins down which addresses isEmail lets through: quoted names and odd number groups pass, while
 * outer spaces, doubled dots and non-ASCII domains fail.
 */
import { expect, it } from 'vitest';
import { isEmail } from './maker-forms';

it.each([
  ['jörg@example.org', true],
  ['"two words"@example.org', true],
  ['a@-.xy', true],
  ['a@[999.1.1.1]', true],
  [' a@example.org', false],
  ['a@example.org ', false],
  ['a..b@example.org', false],
  ['.a@example.org', false],
  ['a@example.c', false],
  ['a@example.c0m', false],
  ['a@müller.de', false],
])('%s can be an address: %s', (text, is) => expect(isEmail(text)).toBe(is));
