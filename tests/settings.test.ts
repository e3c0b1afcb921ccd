import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { Reader } from './stand-ins/reader';

test('a setting that cannot be had or kept says so, and the app stays usable', async () => {
  const reader = await Reader.start('android');
  const { page } = reader;
  const address = page.url().replace(/#.*/, '');
  const language = page.locator('ion-select.language');
  const notice = page.locator('ion-toast');
  const chooseGerman = async () => {
    await language.click();
    await page.getByRole('radio', { name: 'DE Deutsch' }).click();
    await page.getByRole('button', { name: 'OK', exact: true }).click();
    await page.locator('ion-alert').waitFor({ state: 'detached' });
  };

  await page.route('**/de.json', (route) => route.abort());
  await page.goto('about:blank');
  await page.goto(`${address}#/de`);
  await page.locator('menu-button:visible').click();
  await page.locator('left-menu').getByRole('button', { name: 'Settings' }).click();
  await page.getByText('General').click();
  await language.filter({ hasText: 'EN English' }).waitFor();
  await chooseGerman();
  await notice.filter({ hasText: 'Action failed' }).waitFor();
  await language.filter({ hasText: 'EN English' }).waitFor();
  await page.unroute('**/de.json');
  await chooseGerman();
  await page.getByText('Sprachen', { exact: true }).waitFor();
  await notice.waitFor({ state: 'detached' });

  // The host can't write the stored values beside the old ones.
  mkdirSync(join(reader['folder'], 'data/.host/values.json.new'));
  await page.locator('ion-toggle', { hasText: 'Animationen' }).click();
  await page.getByRole('button', { name: 'App neu starten' }).click();
  await notice.filter({ hasText: 'Aktion fehlgeschlagen' }).waitFor();
  expect(await page.locator('.splashscreen.is-visible').count()).toBe(0);
  expect(reader.errors.splice(0)).not.toEqual([]);
});
