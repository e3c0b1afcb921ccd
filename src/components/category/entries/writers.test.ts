import { expect, it } from 'vitest';
import { writerNames, writerYears } from './writers';

it.each([
  ['Ada Fernley, Jonas Merle 1887', ['Ada Fernley', 'Jonas Merle'], ['1887']],
  ['Ada Fernley', ['Ada Fernley'], []],
  ['Choir1887', ['Choir1887'], []],
  ['', [], []],
])('reads the names and the year of "%s"', (field, names, years) => {
  expect([writerNames(field), writerYears(field)]).toEqual([names, years]);
});
