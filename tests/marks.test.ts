/*
 * Covers two ways to come back to something in a text: the list of marks that opens beside a song,
 * and the history of what was read. The first test makes a highlight and a bookmark, deletes the
 * highlight from the list, and checks after a kill that only the bookmark is left. The second
 * stays in one chapter, turns quickly past others, and expects only the first in the history.
 */
import { expect, test } from 'vitest';
import { Reader } from './stand-ins/reader';

test('a reader looks through the marks of a text beside it, and deletes them there', async () => {
  const reader = await Reader.start('web', { size: 'phone', fragment: '#/tabs/songs/songs-read/1/1/en' });
  const { page } = reader;
  const verse = (key: string) => page.locator(`[data-verse="${key}"]`);
  const menu = page.locator('marks-menu');
  const openMarks = async (kind: string) => {
    await page.getByRole('button', { name: 'More' }).click();
    await page.locator('ion-popover').getByText(kind).click();
    await menu.getByText(kind, { exact: true }).waitFor();
  };
  await verse('en-2').locator('.text').click();
  await page.getByRole('button', { name: 'Blue' }).click();
  await verse('en-3').locator('.text').click();
  await page.getByRole('button', { name: 'Bookmark', exact: true }).click();

  await openMarks('Bookmarks');
  // The song has a highlight too, so a count of one shows that the list keeps to the kind that was
  // chosen.
  expect(await menu.locator('.entry').count()).toBe(1);
  // Also while it still slides in
  await menu.getByRole('button', { name: 'Close' }).dispatchEvent('click');
  await menu.waitFor({ state: 'detached' });

  await openMarks('Highlights');
  // `hl-4` is the element of the blue highlight that was made above.
  await menu.locator('hl-4').first().waitFor();
  await menu.getByRole('button', { name: 'Delete' }).click();
  await page.getByText('Do you want to delete all highlights?').waitFor();
  await page.locator('ion-alert').getByRole('button', { name: 'Delete' }).click();
  await menu.getByText("You haven't added").waitFor();
  // The song isn't there in this language, and opens in another one with its marks.
  await reader.restart({ killed: true, fragment: '#/tabs/songs/songs-read/1/1/fr' });
  // The verse keeps its key `en-3` although the address asks for `fr`, so the marks belong to the
  // language that is really shown.
  await reader.page.locator('[data-verse="en-3"] .bookmark').waitFor();
  expect(await reader.page.locator('page-songs-read hl-4').count()).toBe(0);
});

test('the history leads back to what was read for a while, in the translation of then', async () => {
  const reader = await Reader.start('web', { fragment: '#/en/bible/1/43/3/16' });
  const { page } = reader;
  const title = () => page.locator('page-bible-read h1').textContent();
  await page.locator('[data-verse="16"] .selected').waitFor();
  // Verse 16 stays open for more than five seconds and gets into the history. John 4 and John 5
  // are left as soon as their titles have appeared.
  await page.waitForTimeout(5300);
  // What is only turned past is no visit.
  await page.keyboard.press('ArrowRight');
  await expect.poll(title).toBe('John 4');
  await page.keyboard.press('ArrowRight');
  await expect.poll(title).toBe('John 5');
  await page.locator('read-quick-access').getByRole('button', { name: 'History' }).click();
  const entries = page.locator('page-popover-history .entry');
  await entries.first().waitFor();
  // The comparison is with the whole list, so an entry for a chapter that was only turned past
  // would make it fail.
  expect(await entries.allTextContents()).toEqual([expect.stringMatching(/KJV\s*John 3:16/)]);
  await entries.first().click();
  await expect.poll(title).toBe('John 3');
  // The title alone would also fit the top of the chapter; the position shows that the verse
  // itself has been scrolled into place.
  await expect.poll(async () => (await page.locator('[data-verse="16"]').boundingBox())?.y).toBeLessThan(300);
});
