import { expect, it } from 'vitest';
import { ellipseText } from './hit-preview';

const x = (length: number) => 'x'.repeat(length);
const hit = '<hl-s>hit</hl-s>';

it.each([
  ['a hit far inside', `${x(70)}${'y'.repeat(50)}${hit} end`, `...${'y'.repeat(50)}${hit} end`],
  ['a hit near the start', x(30) + hit, x(30) + hit],
  ['exactly fifty before it', x(50) + hit, `...${x(50)}${hit}`],
  ['a later hit that is close', `01234${x(5)}${hit}${x(29)}${hit}`, `...${x(5)}${hit}${x(29)}${hit}`],
  ['eighty after it', hit + x(80), `${hit}${x(50)}...`],
  ['fifty after it', hit + x(50), `${hit}${x(50)}...`],
  ['forty after it', hit + x(40), hit + x(40)],
  ['the cut in a later mark', `${hit}${x(47)}${hit}${x(60)}`, `${hit}${x(47)}...`],
  ['the cut in a later hit', `${hit}${x(42)}${hit}${x(60)}`, `${hit}${x(42)}<hl-s>hi</hl-s>...`],
  ['the cut in its end', `${hit}${x(38)}${hit}${x(60)}`, `${hit}${x(38)}<hl-s>hit</hl-s>...`],
  ['no hit', x(300), x(300)],
  ['a line break before the hit', `a\n${x(80)}${hit}`, `a\n${x(80)}${hit}`],
  ['private characters', `${hit} <b>\uf0b7\ue000</b>`, `${hit} <b>\uf0b7\ue000</b>`],
  ['references and tags at the cut', `${hit}${x(48)}&amp;<i>${x(60)}</i>`, `${hit}${x(48)}&amp;<i>...`],
])('shortens a text with %s', (_what, text, short) => {
  expect(ellipseText(text)).toBe(short);
});
