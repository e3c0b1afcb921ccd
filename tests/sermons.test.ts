import { expect, test } from 'vitest';
import type { Setting } from '../src/platform/runtime';
import { Reader } from './stand-ins/reader';

interface Collection {
  setting: Setting;
  category: 'message' | 'kor';
  tab: string;
  /** Found by a part of its title; it has a recording, and translations. */
  filter: string;
  title: string;
  /** Of its third paragraph. */
  words: string;
  german: string;
}

const message: Collection = {
  setting: 'android',
  category: 'message',
  tab: 'Message',
  filter: 'lamp',
  title: '51-0408S - The Lamp in the Window',
  words: 'Most of us light our lamps',
  german: 'Die Lampe im Fenster',
};
const kor: Collection = {
  setting: 'web',
  category: 'kor',
  tab: 'K.O.R.',
  filter: '1974',
  title: '1974-05-19 - A Guest at the Table',
  words: 'travelling salesman',
  german: 'Ein Gast am Tisch',
};

test.each([message, kor])(
  'a sermon of $category is found, read, heard, compared, searched, marked, quoted and shared ($setting)',
  async ({ setting, category, tab, filter, title, words, german }) => {
    const reader = await Reader.start(setting);
    let { page } = reader;
    const home = page.locator(`page-${category}`);
    const openTab = (name: string) =>
      reader.page
        .locator(setting === 'web' ? 'left-menu' : 'tab-bar')
        .getByRole('button', { name, exact: true })
        .click();
    const paragraph = (number: number) => reader.page.locator(`page-${category}-read [data-verse="${number}"]`).last();
    const button = (name: string) => reader.page.getByRole('button', { name, exact: true });

    await openTab(tab);
    if (setting !== 'web') {
      await button('Download').click();
      for (const module of ['Beispielpredigten', 'Sample Sermons']) {
        await page.getByText(module).click();
        await button(`Delete ${module}`).waitFor();
        await page.locator('ion-loading').waitFor({ state: 'detached' });
      }
      await home.locator('ion-segment-button', { hasText: 'Sermons' }).click();
    }
    if ((await home.locator('.module').textContent())?.includes('DE')) {
      await home.locator('.module').click();
      await page.locator('module-picker').getByText('EN', { exact: true }).click();
    }
    await home.getByPlaceholder('Sermon date or title').fill(filter);
    await home.locator('.entry', { has: page.locator('hl-s') }).click();
    await paragraph(3).waitFor();
    expect(await page.locator('read-frame .title').textContent()).toContain(title);

    await button('Recording').click();
    await button('Play').click();
    await expect.poll(() => page.locator('read-audio-controls').textContent(), { timeout: 8000 }).toMatch(/0:0[1-9]/);
    await page.locator('read-audio-controls').getByRole('button', { name: 'Pause' }).click();

    await paragraph(3).locator('.text').click();
    await button('Translations').click();
    await page.locator('verse-translations-frame .hit', { hasText: german }).click();
    await expect.poll(() => page.locator('read-frame h1').last().textContent()).toBe(german);
    await page.locator('read-frame').last().getByRole('button', { name: 'Back' }).click();
    await page.locator('verse-translations-frame').getByRole('button', { name: 'Back' }).click();

    await button('Add to note').click();
    await button('Proceed').click();
    const wizard = page.locator('page-notes-modal');
    await wizard.getByText('Uncategorized').click();
    await wizard.getByPlaceholder('New note title').fill('Evening');
    await wizard.getByPlaceholder('New note title').press('Enter');
    await wizard.getByText('Append to the note').click();
    await page.getByText('Added to note').waitFor();

    await paragraph(3).locator('.text').click();
    await button('Yellow').click();
    await paragraph(3).locator('hl-1').first().waitFor();
    await paragraph(3).locator('.text').click();
    await button('Link').click();
    await page.getByText('Link copied').waitFor();
    const link = await page.evaluate(() => navigator.clipboard.readText());
    // While one reads on, the header may be away.
    await page.goBack();

    await home.locator('ion-segment-button', { hasText: 'Search' }).click();
    await home.getByPlaceholder('Enter content phrase').fill(words);
    await home.getByPlaceholder('Enter content phrase').press('Enter');
    await page
      .locator('results-frame .hit', { hasText: title.split(' - ')[1] })
      .first()
      .click();
    await paragraph(3).locator('hl-s').first().waitFor();

    // The open screens are stored behind what the user does.
    await page.waitForTimeout(500);
    await reader.restart({ killed: true });
    ({ page } = reader);
    await openTab(tab);
    await paragraph(3).locator('hl-1').first().waitFor();
    await openTab('Notes');
    const notes = page.locator('tab-pane:not(.unselected)');
    await notes.getByText('Uncategorized').click();
    await notes.getByText('Evening').waitFor();

    await reader.restart({ fragment: link.slice(link.indexOf('#')) });
    await expect.poll(() => paragraph(3).locator('.text').getAttribute('aria-current')).toBe('true');
  },
  120_000,
);
