/*
 * Checks which module `withDefaults` marks as the one that a language opens first, from a module
 * that names the language down to an empty list. Each row gives the end of the test's name, the
 * language, the modules and the expected ids.
 */
import { expect, it } from 'vitest';
import type { ModuleRecord } from '../src/content/module-record';
import { withDefaults } from './default-modules';

const module = (id: number, language: string, more: Partial<ModuleRecord> = {}): ModuleRecord => ({
  id,
  title: '',
  language,
  lastmodified: '',
  ...more,
});
/**
 * Returns every marked id, so a second module marked for the same language fails the test too.
 */
const openedFirst = (language: string, modules: ModuleRecord[]) =>
  withDefaults(modules)
    .filter((one) => one.default?.includes(language))
    .map(({ id }) => id);

// In the row with several languages both modules have "en" as their own, so falling back to
// English would give 1 and not 2.
it.each([
  ['the module that names it', 'de', [module(1, 'de'), module(2, 'en', { default: ['de'] })], [2]],
  ['one in that language, when none does', 'de', [module(1, 'en'), module(2, 'de')], [2]],
  [
    'one that has the language among others',
    'fr',
    [module(1, 'en'), module(2, 'en', { languages: ['en', 'fr'] })],
    [2],
  ],
  ['an English one, when nothing is in that language', 'fr', [module(1, 'de'), module(2, 'en')], [2]],
  ['the first one, when there is no English one either', 'fr', [module(1, 'de'), module(2, 'ru')], [1]],
  ['nothing, when there are no modules', 'fr', [], []],
])('a language opens %s', (_, language, modules, opened) => expect(openedFirst(language, modules)).toEqual(opened));
