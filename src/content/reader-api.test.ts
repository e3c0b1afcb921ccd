/*
 * Checks that the list of modules is judged entry by entry, with one warning for each entry left
 * out.
 */
import { expect, it, vi } from 'vitest';
import { onlineSide } from '../../tests/stand-ins/online-side';
import { requestModules } from './reader-api';

const { host, answers } = await onlineSide();

it('an odd entry in the list of modules leaves the others', async () => {
  const warned = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const module = { id: 1, title: 'Psalter', language: 'en', lastmodified: '2020-01-01' };
  const odd = [null, 'text', [], { ...module, id: '../1' }, { id: 2, title: 'Without language' }];
  // The sound entry stands last, so giving up at the first odd one would lose it.
  answers['/list'] = () => ({ body: JSON.stringify([...odd, module]) });
  expect(await requestModules(`http://${host}/list`)).toEqual([module]);
  expect(warned).toHaveBeenCalledTimes(odd.length);
  warned.mockRestore();
});
