import { describe, expect, test } from 'vitest';
import type { Setting } from '../src/platform/runtime';
import { Reader } from './stand-ins/reader';

/** Opens the Bible tab of an app in which nothing is installed yet, and gets a Bible. */
async function getBible(reader: Reader, title: string): Promise<void> {
  await reader.page.getByRole('button', { name: 'Download', exact: true }).click();
  await reader.page.getByText(title).click();
  await reader.page.getByRole('button', { name: `Delete ${title}` }).waitFor();
  await reader.page.locator('ion-segment-button', { hasText: 'Books' }).click();
}

describe.each<Setting>(['web', 'desktop', 'android'])('in the %s setting', (setting) => {
  test('a reader finds the text, marks it, and finds marks and line again', async () => {
    const reader = await Reader.start(setting);
    const openBible = () =>
      reader.page
        .locator(setting === 'web' ? 'left-menu' : 'tab-bar')
        .getByRole('button', { name: 'Bible', exact: true })
        .click();
    const verse = (number: number) => reader.page.locator(`page-bible-read [data-verse="${number}"]`);
    const title = () => reader.page.locator('page-bible-read h1').textContent();

    await openBible();
    if (setting !== 'web') await getBible(reader, 'King James Version');
    await reader.page.getByText('John', { exact: true }).click();
    await reader.page.getByRole('button', { name: '2', exact: true }).click();
    await verse(25).waitFor();
    await reader.page.getByRole('button', { name: 'Next text' }).click();
    await expect.poll(title).toBe('John 3');

    // A colour in two taps; then a bookmark.
    await verse(16).locator('.text').click();
    await reader.page.getByRole('button', { name: 'Yellow' }).click();
    await verse(16).locator('hl-1').first().waitFor();
    await verse(17).locator('.text').click();
    await reader.page.getByRole('button', { name: 'Bookmark', exact: true }).click();
    await verse(17).getByRole('button', { name: 'Bookmarks' }).waitFor();

    await verse(16).locator('.text').click();
    await verse(18).locator('.text').click();
    await reader.page.getByRole('button', { name: 'Copy', exact: true }).click();
    await reader.page.getByText('Verses copied').waitFor();
    const copied = await reader.page.evaluate(() => navigator.clipboard.readText());
    expect(copied.split(/\r?\n/)).toEqual([
      'John 3',
      expect.stringMatching(/^16 For God so loved the world/),
      expect.stringMatching(/^18 He that believeth on him/),
    ]);

    await verse(30).scrollIntoViewIfNeeded();
    await reader.page.getByRole('button', { name: 'Mark as read' }).click();
    await reader.page.getByRole('button', { name: 'Mark as unread' }).waitFor();

    const line = () =>
      reader.page.evaluate(() => {
        const texts = [...document.querySelectorAll('page-bible-read .text')];
        const text = texts.find((element) => element.getBoundingClientRect().top > 150)!;
        return `${text.closest('[data-verse]')!.getAttribute('data-verse')} at ${Math.round(text.getBoundingClientRect().top)}`;
      });
    await verse(12).evaluate((element) => element.scrollIntoView({ block: 'center' }));
    await reader.page.waitForTimeout(600);
    const before = await line();

    await reader.restart({ killed: true });
    await openBible();
    await verse(16).locator('hl-1').first().waitFor();
    expect(await line()).toBe(before);
    await verse(17).getByRole('button', { name: 'Bookmarks' }).waitFor();
    await reader.page.getByRole('button', { name: 'Mark as unread' }).waitFor();
  });
});
