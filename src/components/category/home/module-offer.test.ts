import { expect, it } from 'vitest';
import type { ModuleRecord } from '../../../content/module-record';
import { moduleOffer } from './module-offer';

const module = (id: number, lastmodified: string): ModuleRecord => ({
  id,
  title: `M${id}`,
  language: 'en',
  lastmodified,
});

it('offers what is missing, and an update only where the online version is newer', () => {
  const installed = [
    module(1, '2021-01-01 10:00:00'),
    module(2, '2021-02-01 08:00:00'),
    module(3, '2021-03-01 08:00:00'),
    module(9, '2021-01-01 10:00:00'),
  ];
  const online = [4, 3, 2, 1].map((id) => module(id, '2021-02-01 08:00:00'));
  const { localModules, availableModules } = moduleOffer(installed, online);
  expect(localModules.map(({ id, refresh, new: newer }) => [id, refresh ?? false, newer?.lastmodified])).toEqual([
    [1, true, '2021-02-01 08:00:00'],
    [2, false, undefined],
    [3, false, undefined],
    [9, false, undefined],
  ]);
  expect(availableModules.map(({ id }) => id)).toEqual([4]);
});
