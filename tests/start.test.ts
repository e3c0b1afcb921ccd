import { describe, expect, test } from 'vitest';
import type { Setting } from '../src/platform/runtime';
import { Reader } from './stand-ins/reader';

const entered = (reader: Reader) => reader.page.evaluate(() => (window as unknown as { entered: string[] }).entered);

describe.each<Setting>(['web', 'desktop', 'android'])('in the %s setting', (setting) => {
  test('the screens that were open are open again after a restart, also after a kill', async () => {
    const reader = await Reader.start(setting, { ownScreens: true });
    const openTab = async (name: string) => {
      const bar = setting === 'web' ? 'left-menu' : 'tab-bar';
      await reader.page.locator(bar).getByRole('button', { name, exact: true }).click();
    };
    const address = () => reader.page.evaluate(() => location.hash);

    await openTab('Bible');
    await reader.page.getByText('Open a text').click();
    await reader.page.getByText('Next chapter').click();
    await reader.page.getByText('Next chapter').click();
    await expect.poll(address).toBe('#/tabs/bible/bible-read/1/43/3');
    await expect.poll(() => entered(reader)).toEqual(['shelf entered', 'text 1 entered', 'shelf left']);

    await openTab('Notes');
    await expect.poll(address).toBe('#/tabs/notes/notes-home');
    await expect.poll(() => entered(reader)).toContain('text 3 left');
    // The host confirms what it has stored.
    await reader.page.waitForTimeout(300);

    for (const killed of [false, true]) {
      await reader.restart({ killed });
      await openTab('Bible');
      await reader.page.getByText('Chapter 3').waitFor();
      await expect.poll(() => entered(reader)).toEqual(['text 3 entered']);
    }
    await reader.page.getByText('Close', { exact: true }).click();
    await reader.page.getByText('Open a text').waitFor();
    await expect.poll(address).toBe('#/tabs/bible/bible-home');
  });
});

test('a reload comes back to the tab that was open', async () => {
  const { page } = await Reader.start('web', { ownScreens: true });
  await page.locator('left-menu').getByRole('button', { name: 'Notes' }).click();
  await expect.poll(() => page.url()).toContain('#/tabs/notes/notes-home');
  await page.reload();
  await page.locator('left-menu [aria-current]', { hasText: 'Notes' }).waitFor();
});

test('a screen that fails to open leaves the others usable', async () => {
  const reader = await Reader.start('web', { ownScreens: true });
  await reader.page.locator('left-menu').getByRole('button', { name: 'Bible' }).click();
  await reader.page.getByText('Open a screen that fails').click();
  await reader.page.getByText('Action failed').waitFor();
  await reader.page.getByText('Open a text').click();
  await reader.page.getByText('Another screen').click();
  await reader.page.getByText('Chapter 100').waitFor();
  await reader.page.goBack();
  await reader.page.getByText('Chapter 1', { exact: true }).waitFor();
  expect(reader.errors.splice(0).join()).toContain('fails on purpose');
});

test('a section whose code cannot be had says so, and opens when it can', async () => {
  const reader = await Reader.start('web');
  const settings = reader.page.locator('left-menu').getByRole('button', { name: 'Settings' });
  await reader.offline(true);
  await settings.click();
  await reader.page.locator('ion-toast', { hasText: 'Action failed' }).waitFor();
  await reader.page.locator('left-menu [aria-current]', { hasText: 'Home' }).waitFor();
  await reader.offline(false);
  await settings.click();
  await reader.page.getByText('General').waitFor();
  expect(reader.errors.splice(0).join()).toContain('module');
});

test('settings apply at once and are kept', async () => {
  const reader = await Reader.start('desktop');
  const { page } = reader;
  await page.locator('menu-button:visible').click();
  await page.locator('left-menu').getByRole('button', { name: 'Settings' }).click();
  await page.getByText('General').click();
  await page.locator('ion-select.language').click();
  await page.getByRole('radio', { name: 'DE Deutsch' }).click();
  await page.getByRole('button', { name: 'OK', exact: true }).click();
  await page.getByText('Sprachen', { exact: true }).waitFor();
  expect(await page.locator('html').getAttribute('lang')).toBe('de');

  await page.getByText('Zum Aufklappen').click();
  await page.locator('ion-toggle', { hasText: 'Verlauf' }).click();
  // A sixth section takes the place of the first.
  await page.getByRole('button', { name: 'Verlauf' }).last().waitFor();
  expect(await page.locator('.tab-button:visible').count()).toBe(5);
  await page.waitForTimeout(300);

  await reader.restart({ killed: true });
  await reader.page.locator('.tab-button:visible').first().waitFor();
  expect(
    await reader.page.locator('.tab-button:visible').evaluateAll((all) => all.map((tab) => tab.ariaLabel)),
  ).toEqual(['Botschaft', 'K.O.R.', 'Bücher', 'Notizen', 'Verlauf']);
});
