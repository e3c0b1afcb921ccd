import { expect, test } from 'vitest';
import { Reader } from '../stand-ins/reader';

test('notes are listed, filtered, found by their words, and deleted', async () => {
  const reader = await Reader.start('desktop');
  const { page } = reader;
  const category = page.locator('page-notes-category');
  const titles = () => category.locator('.title > span').allTextContents();
  const back = (screen: string) => page.locator(screen).getByRole('button', { name: 'Back' }).click();
  const write = async (title: string, text: string) => {
    await category.getByRole('button', { name: 'New note' }).click();
    await page.locator('page-notes-edit .title-field').fill(title);
    await page.locator('page-notes-edit .editor').click();
    await page.keyboard.type(text);
    await back('page-notes-edit');
    await category.getByText(title, { exact: true }).waitFor();
  };

  await reader.openTab('Notes');
  await page.getByRole('button', { name: 'New category' }).click();
  await category.locator('.title-field').fill('Tom & <Ann>');
  await write('Beta <1>', 'Ninety and nine');
  await write('Alpha', 'The shepherd counts them.\nThen the shepherd leads them home.');
  expect(await titles()).toEqual(['Alpha', 'Beta <1>']);

  await category.getByRole('searchbox').fill('ta <');
  await expect.poll(() => category.locator('hl-s').allTextContents()).toEqual(['ta <']);
  await category.getByRole('searchbox').fill('');
  await expect.poll(titles).toEqual(['Alpha', 'Beta <1>']);

  await category.getByRole('button', { name: 'More' }).click();
  await page.locator('ion-modal').getByText('Search', { exact: true }).click();
  // It holds the focus until it has gone.
  await page.locator('ion-modal').waitFor({ state: 'detached' });
  const search = page.locator('page-notes-search-advanced');
  await expect.poll(() => search.locator('.range').textContent()).toBe('Tom & <Ann>');
  await search.getByRole('searchbox').fill('shepherd');
  await search.getByRole('searchbox').press('Enter');
  const hits = page.locator('page-notes-fulltext .hit');
  await hits.nth(1).click();
  await expect.poll(() => page.locator('page-notes-edit hl-s.current').textContent()).toBe('shepherd');
  expect(await page.locator('page-notes-edit hl-s').count()).toBe(2);
  await back('page-notes-edit');
  await expect.poll(() => page.locator('page-notes-fulltext .viewed b').textContent()).toContain('Alpha - #1');
  await back('page-notes-fulltext');
  await back('page-notes-search-advanced');

  await category.getByRole('button', { name: 'More' }).click();
  await page.locator('ion-modal').getByText('Sorting').click();
  await page.getByText('Alphabetical descending').click();
  await page.locator('ion-modal').getByRole('button', { name: 'Close' }).click();
  await expect.poll(titles).toEqual(['Beta <1>', 'Alpha']);

  await category.locator('li', { hasText: 'Beta' }).hover();
  await category.locator('li', { hasText: 'Beta' }).getByRole('button', { name: 'Delete' }).click();
  await page.locator('ion-alert').getByRole('button', { name: 'Delete' }).click();
  // At once, while the question still fades away
  await reader.restart();
  await reader.openTab('Notes');
  await reader.page.locator('page-notes-category').getByText('Alpha').waitFor();
  expect(await reader.page.getByText('Beta').count()).toBe(0);
});
