import { expect, it } from 'vitest';
import { ellipseText } from './excerpt';

const fifteen = 'a'.repeat(15);
const fifty = 'b'.repeat(50);
const hit = '<hl-s>God</hl-s>';

it.each([
  [hit, hit],
  [`short ${hit} <b>&`, `short ${hit} &lt;b&gt;&amp;`],
  [`${fifteen}${hit}${fifty}`, `...${fifteen}${hit}${fifty}...`],
  [`x${fifteen}${hit}${fifty}x`, `...${fifteen}${hit}${fifty}...`],
  [`😀${fifteen.slice(1)}${hit}${fifty.slice(1)}😀`, `...${fifteen.slice(1)}${hit}${fifty.slice(1)}...`],
])('shows what stands around the hit in %s', (text, excerpt) => {
  expect(ellipseText(text)).toBe(excerpt);
});
