/*
 * These tests run `SettingsService` on values held in memory and check both what it returns and
 * the JSON it leaves under `settings`. A second service on the same values stands for the next run
 * of the app: the loaded and first-launch flags live in the service, so only the stored record
 * passes from one to the other.
 */
import { expect, it } from 'vitest';
import { MemoryValues } from '../../tests/stand-ins/memory-values';
import { copyOptions } from './copy-options';
import { SettingsService } from './settings';

const stored = (record: unknown) => new MemoryValues({ settings: JSON.stringify(record) });

it('stores the defaults on the first launch, and knows for the whole run that it was the first', () => {
  const values = new MemoryValues();
  const service = new SettingsService(values);
  const settings = service.getConfigs();
  expect(JSON.parse(values.get('settings')!)).toEqual(settings);
  expect(Object.entries(settings.showTabsSections).flatMap(([key, shown]) => (shown ? [key] : []))).toEqual([
    'bible',
    'message',
    'kor',
    'books',
    'notes',
  ]);
  // The first call has stored a record, and this one finds it. The answer still stays true,
  // because a service sets its flag only on its first `getConfigs`.
  service.getConfigs();
  expect(service.isFirstLaunch()).toBe(true);
  const next = new SettingsService(values);
  next.getConfigs();
  expect(next.isFirstLaunch()).toBe(false);
});

it('fills what an older record lacks, member by member', () => {
  const settings = new SettingsService(stored({ fontSize: 20, showTabsSections: { home: true } })).getConfigs();
  expect(settings).toMatchObject({ fontSize: 20, fullscreenMode: true, quickAccess: { readView: 'history' } });
  // `home` comes from the record, while `bible` and `settings` come from the defaults: the stored
  // sections are spread over the default ones and don't replace them whole.
  expect(settings.showTabsSections).toMatchObject({ home: true, bible: true, settings: false });
});

it('converts reference styles of older versions, and keeps the result', () => {
  const values = stored({ copyingParameters: { shareCopy: '1', addToNote: '3' } });
  const { copyingParameters } = new SettingsService(values).getConfigs();
  expect(copyingParameters).toEqual({ shareCopy: copyOptions(1, 2), addToNote: copyOptions(3) });
  // Only the converted member is written back. The defaults are merged in after that, so settings
  // the record lacked stay absent from storage.
  expect(JSON.parse(values.get('settings')!)).toEqual({ copyingParameters });
});

it.each(['{"fontSize": 1', '[]', 'null'])('starts with the defaults when the stored record is %s', (text) => {
  const values = new MemoryValues({ settings: text });
  const service = new SettingsService(values);
  expect(service.getConfigs().fontSize).toBe(16);
  // Reading leaves an unusable record in place. Saving lays the change over the defaults and
  // overwrites it, which the next service then confirms.
  service.saveChanges({ fontSize: 18 });
  expect(new SettingsService(values).getConfigs().fontSize).toBe(18);
});

it('announces what is changed, and nothing else', () => {
  const service = new SettingsService(new MemoryValues());
  const announced: unknown[] = [];
  service.fontSize$.subscribe((size) => announced.push(size));
  service.typeface$.subscribe((typeface) => announced.push(typeface));
  service.saveChanges({ fontSize: 18, uiLanguage: 'de' });
  // Subscribing delivers nothing by itself, `typeface` is not among the changes, and `uiLanguage`
  // is stored without having an observable.
  expect(announced).toEqual([18]);
  expect(service.getConfigs()).toMatchObject({ fontSize: 18, uiLanguage: 'de', typeface: 'Helvetica' });
});

it('never shows the tab bar where it is forbidden, and remembers that it was wanted', () => {
  const service = new SettingsService(new MemoryValues());
  const shown: boolean[] = [];
  service.tabBarShown$.subscribe((now) => shown.push(now));
  service.setTabBarStatus(false);
  service.showTabBar();
  service.setTabBarStatus(true);
  service.showTabBar(false);
  service.hideTabBar(false);
  service.showTabBar(false);
  // Six calls leave four alternating values, so no state is announced twice in a row.
  expect(shown).toEqual([false, true, false, true]);
});
