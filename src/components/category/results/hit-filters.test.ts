/*
 * Checks the two pure functions behind the filter chips: what a tap leaves chosen, and which hits
 * pass several rows at once.
 */
import { expect, it } from 'vitest';
import { type Chip, type HitFilter, passing, withToggled } from './hit-filters';

/**
 * Their order decides the expected results: Exodus tapped after Job still comes first.
 */
const chips: Chip[] = [
  { value: 'old', label: 'OT', alone: true },
  ...['Genesis', 'Exodus', 'Job'].map((label) => ({ value: label, label })),
];

it.each<[string[], string, 'single' | 'multi', string[]]>([
  [[], 'Job', 'single', ['Job']],
  [['Job'], 'Exodus', 'single', ['Exodus']],
  [['Job'], 'Job', 'single', []],
  [['Job'], 'Exodus', 'multi', ['Exodus', 'Job']],
  [['Exodus', 'Job'], 'Exodus', 'multi', ['Job']],
  [['Exodus', 'Job'], 'old', 'multi', ['old']],
  [['old'], 'old', 'multi', ['old']],
  [['old'], 'Job', 'multi', ['Job']],
])('with %j on, a tap on %s of "%s" leaves %j', (on, tapped, mode, after) => {
  expect(withToggled(on, tapped, chips, mode)).toEqual(after);
});

it('shows the hits that have a chosen value in every row', () => {
  const hits = ['en 1', 'en 2', 'de 1', 'lt 3'];
  // Takes one word of the hit as its value, so 'en 1' has the language 'en' and the year '1'.
  const filter = (name: string, at: number): HitFilter<string> => ({
    name,
    allKey: '',
    // Can stay empty, as `passing` reads only `valuesOf`.
    chips: () => [],
    valuesOf: (hit) => [hit.split(' ')[at]],
  });
  const shown = (...chosen: string[][]) => passing(hits, [filter('language', 0), filter('year', 1)], chosen);
  expect(shown([], [])).toEqual(hits);
  expect(shown(['en', 'lt'], [])).toEqual(['en 1', 'en 2', 'lt 3']);
  // 'lt 3' passes the first row but fails the second.
  expect(shown(['en', 'lt'], ['1'])).toEqual(['en 1']);
});
