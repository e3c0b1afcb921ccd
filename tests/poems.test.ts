import { expect, test } from 'vitest';
import { Reader } from './stand-ins/reader';

test('a poem is found, read in its languages, marked and found again without a network, on a desktop', async () => {
  const reader = await Reader.start('desktop');
  let { page } = reader;
  const home = () => reader.page.locator('page-poems');
  const poem = () => reader.page.locator('page-poems-read').last();
  const button = (name: string) => reader.page.getByRole('button', { name, exact: true });

  await reader.getModules('Poems', 'Sample Poems');

  await home().getByPlaceholder('Poem number, title or writer').fill('kett');
  await home()
    .locator('.entry', { has: page.locator('hl-s') })
    .click();
  await page.locator('page-poems-translations .entry', { hasText: 'Wasserkessel' }).click();
  await poem().getByText('Noch vor der Sonne').waitFor();
  // Another language from the title, and one verse in all of them
  await poem().locator('.title-bar .title').click();
  await page.locator('page-poems-read-languages .entry', { hasText: 'La bouilloire' }).click();
  await poem().getByText('Avant le jour').waitFor();
  await poem().locator('[data-verse="1"] .text').click();
  await button('Translations').click();
  await page.locator('page-poems-read-translations .hit', { hasText: 'Before the sun' }).click();
  await poem().locator('h1', { hasText: 'Kettle' }).waitFor();
  await poem().locator('[data-verse="2"] .text').click();
  await button('Yellow').click();
  await poem().locator('hl-1').first().waitFor();
  await poem().locator('[data-verse="2"] .text').click();
  await button('Link').click();
  await page.getByText('Link copied').waitFor();
  const link = await page.evaluate(() => navigator.clipboard.readText());
  await page.waitForTimeout(500);

  await reader.restart({ killed: true });
  await reader.endNetwork();
  ({ page } = reader);
  await reader.openTab('Poems');
  await poem().locator('hl-1').first().waitFor();
  await poem().getByRole('button', { name: 'Next text' }).click();
  await poem().locator('h1', { hasText: 'Inventory' }).waitFor();
  await page.goto(reader.address + link.slice(link.indexOf('#')));
  await expect.poll(() => poem().locator('[data-verse="2"] .text').getAttribute('aria-current')).toBe('true');
});

test('songs and poems are there in the web edition, where nothing is to be managed', async () => {
  const reader = await Reader.start('web');
  const { page } = reader;
  for (const [tab, category, title] of [
    ['Poems', 'poems', 'Snow at Night'],
    ['Songs', 'songs', 'Apples'],
  ]) {
    await reader.openTab(tab);
    const home = page.locator(`page-${category}`);
    await home.locator('.entry', { hasText: title }).waitFor();
    expect(await home.locator('ion-segment-button').allInnerTexts()).toEqual([tab, 'Search']);
    // There are no new entries to show or hide.
    expect(await home.getByRole('button', { name: 'Display' }).count()).toBe(0);
    await home.locator('.entry', { hasText: title }).click();
    await page.locator(`page-${category}-read h1`, { hasText: title }).waitFor();
  }
  await reader.restart({ fragment: '#/en/songs/1/8/en-2,de-2' });
  const selected = reader.page.locator('page-songs-read .text.selected');
  await expect.poll(() => selected.allInnerTexts()).toHaveLength(2);
});
