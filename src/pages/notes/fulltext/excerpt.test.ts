/*
 * Runs excerpt over a table of texts: a hit alone, one with line breaks and markup signs around
 * it, and two with surroundings long enough to be cut.
 */
import { expect, it } from 'vitest';
import { excerpt } from './excerpt';

const fifteen = 'a'.repeat(15);
const fifty = 'b'.repeat(50);
const hit = '<hl-s>God</hl-s>';

it.each([
  [hit, hit],
  [`short\n${hit} <b>&`, `short ${hit} &lt;b>&amp;`],
  [`${fifteen}${hit}${fifty}`, `...${fifteen}${hit}${fifty}...`],
  [`${fifty}\n\n${fifteen}${hit}${fifty}\n${fifty}${fifty}`, `...${fifteen}${hit}${fifty}...`],
])('shows what stands around the hit in %s', (text, shown) => {
  expect(excerpt(text)).toBe(shown);
});
