import { expect, it } from 'vitest';
import { chosenIds, moduleChoices } from './module-choice';

const modules = [3, 5, 7].map((id) => ({ id, title: '', language: 'en', lastmodified: '' }));

it('lists the chosen modules in their order, then the others, and forgets those that are gone', () => {
  const choices = moduleChoices(modules, [7, 9, 3]);
  expect(choices.map(({ id, visible }) => [id, visible])).toEqual([
    [7, true],
    [3, true],
    [5, false],
  ]);
  expect(chosenIds(choices)).toEqual([7, 3]);
});

it('shows all when none is chosen', () => {
  expect(chosenIds(moduleChoices(modules, []))).toEqual([3, 5, 7]);
});
