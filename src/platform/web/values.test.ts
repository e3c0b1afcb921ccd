import { afterEach, expect, test, vi } from 'vitest';
import { BrowserValues } from './values';

afterEach(() => vi.unstubAllGlobals());

test('where the browser refuses to store, values last as long as the page, with one warning', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => undefined);
  const stored = new Map([['settings', 'old']]);
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: () => {
      throw new Error('The quota has been exceeded');
    },
    removeItem: (key: string) => stored.delete(key),
  });
  const values = new BrowserValues();
  expect(values.get('settings')).toBe('old');
  values.set('settings', 'new');
  values.set('other', 'text');
  expect([values.get('settings'), values.get('other')]).toEqual(['new', 'text']);
  values.remove('settings');
  expect(values.get('settings')).toBeNull();
  expect(warn).toHaveBeenCalledTimes(1);
});
