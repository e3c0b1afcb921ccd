import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { Reader } from './stand-ins/reader';

test('a setting that cannot be had or kept says so, and the app stays usable', async () => {
  const reader = await Reader.start('android');
  const { page } = reader;
  const notice = page.locator('ion-toast', { hasText: 'Action failed' });
  await page.locator('menu-button:visible').click();
  await page.locator('left-menu').getByRole('button', { name: 'Settings' }).click();
  await page.getByText('General').click();

  await page.route('**/de.json', (route) => route.abort());
  await page.locator('ion-select.language').click();
  await page.getByRole('radio', { name: 'DE Deutsch' }).click();
  await page.getByRole('button', { name: 'OK', exact: true }).click();
  await notice.waitFor();
  await page.locator('ion-select.language', { hasText: 'EN English' }).waitFor();
  await notice.waitFor({ state: 'detached' });

  // The host can't write the stored values beside the old ones.
  mkdirSync(join(reader['folder'], 'data/.host/values.json.new'));
  await page.locator('ion-toggle', { hasText: 'Use animations' }).click();
  await page.getByRole('button', { name: 'Restart' }).click();
  await notice.waitFor();
  await page.getByText('Click here or on the arrow').click({ trial: true });
  expect(await page.locator('.splashscreen.is-visible').count()).toBe(0);
  expect(reader.errors.splice(0)).not.toEqual([]);
});
