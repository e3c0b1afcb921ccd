import type { Page } from 'playwright-core';
import { describe, expect, test } from 'vitest';
import type { Setting } from '../src/platform/runtime';
import { Reader, type ReaderOptions } from './stand-ins/reader';

const results = 'page-bible-fulltext';
const tapOn = (page: Page, place: string, name: string) =>
  page.locator(place).getByRole('button', { name, exact: true }).click();

async function searchFor(page: Page, text: string, taps = 1): Promise<void> {
  await page.locator('page-bible ion-segment-button', { hasText: 'Search' }).click();
  await page.locator('page-bible input[type=search]').fill(text);
  const button = page.locator('search-section').getByRole('button', { name: 'Search', exact: true });
  await button.click({ clickCount: taps });
}

describe.each<Setting>(['web', 'desktop', 'android'])('in the %s setting', (setting) => {
  test('a reader searches a Bible, narrows the hits, reads one, and finds the same row on the next day', async () => {
    const reader = await Reader.start(setting);
    const { page } = reader;
    const openBible = () => tapOn(reader.page, setting === 'web' ? 'left-menu' : 'tab-bar', 'Bible');
    await openBible();
    if (setting !== 'web') {
      await page.getByRole('button', { name: 'Download', exact: true }).click();
      await page.getByText('King James Version').click();
      await page.getByRole('button', { name: 'Delete King James Version' }).waitFor();
    }
    await searchFor(page, 'righteousness');
    const hits = (on = page) => on.locator(`${results} .hit`);
    const place = (on = page) => on.locator(`${results} .place > *`).allInnerTexts();
    await hits().first().waitFor();
    expect(await place()).toEqual(['1-50', '289 results']);
    expect(await hits().first().locator('hl-s').first().textContent()).toMatch(/righteousness/i);

    await tapOn(page, results, 'NT');
    await expect.poll(() => place()).toEqual(['1-50', '91 results']);
    await tapOn(page, results, 'Romans');
    await expect.poll(() => place()).toEqual(['1-33', '33 results']);

    const row = hits().nth(20);
    const reference = await row.locator('b').innerText();
    await row.scrollIntoViewIfNeeded();
    // Until the list has come to rest.
    await page.waitForTimeout(400);
    const line = async (on = page) => Math.round((await hits(on).nth(20).boundingBox())!.y);
    const before = await line();
    await row.click();
    await page.locator('page-bible-read hl-s').first().waitFor();
    expect(await page.locator('page-bible-read .flash hl-s').first().textContent()).toMatch(/righteousness/i);
    await tapOn(page, 'page-bible-read', 'Back');
    await page.locator('page-bible-read').waitFor({ state: 'detached' });
    await expect.poll(() => line()).toBe(before);

    await reader.restart({ killed: true });
    await openBible();
    await hits(reader.page).first().waitFor();
    expect(await place(reader.page)).toEqual(['1-33', '33 results']);
    expect((await reader.page.locator(`${results} .viewed b`).innerText()).trim()).toBe(reference);
    await expect.poll(() => line(reader.page)).toBe(before);
    expect(await reader.page.locator(`${results} .chip[aria-pressed=true]`).innerText()).toBe('Romans');
  });
});

describe('a search', () => {
  const open = async (fragment = '#/tabs/bible/bible-home/1', options?: ReaderOptions) => {
    const reader = await Reader.start('web', options);
    await reader.restart({ fragment });
    return { reader, page: reader.page };
  };

  test('needs a word, keeps what was typed, and can be made again from the list of earlier ones', async () => {
    const { page } = await open();
    await searchFor(page, ' ??? ');
    await page.getByText('Enter more than 2 characters to search').waitFor();
    expect(await page.locator(results).count()).toBe(0);
    await page.getByText('Part of word').click();
    await page.getByRole('button', { name: 'Book range' }).click();
    await page.getByRole('radio', { name: 'Gospels' }).click();
    await page.getByRole('button', { name: 'OK', exact: true }).click();
    await searchFor(page, 'apothecar');
    await page.locator(results).getByText('No entries').waitFor();
    expect(await page.locator(`${results} ion-title`).innerText()).toBe('"apothecar" (P)');
    await tapOn(page, results, 'Back');
    await searchFor(page, 'lamp', 2);
    await page.locator(`${results} .hit`).first().waitFor();
    const places = await page.locator(`${results} .hit b`).allInnerTexts();
    expect(places.every((place) => /^(Matthew|Mark|Luke|John) /.test(place))).toBe(true);
    await tapOn(page, results, 'Back');
    expect(await page.locator('search-section .recent .entry').count()).toBe(2);
    await page.locator('search-section .recent .entry', { hasText: 'apothecar' }).click();
    await page.locator(results).getByText('No entries').waitFor();
  });

  test('that fails says so, and can be tried again', async () => {
    const { reader, page } = await open();
    await searchFor(page, 'lamp');
    await page.locator(`${results} .hit`).first().waitFor();
    await tapOn(page, results, 'Back');
    await reader.offline(true);
    await searchFor(page, 'light');
    await page.locator(results).getByText('Action failed').waitFor();
    await reader.offline(false);
    await tapOn(page, results, 'Try again');
    await page.locator(`${results} .hit`).first().waitFor();
    reader.errors.length = 0;
  });

  test('inside a chapter marks as one types, and leads from hit to hit', async () => {
    const { page } = await open('#/tabs/bible/bible-read/1/43/3', { size: 'phone' });
    await page.locator('[data-verse="36"]').waitFor();
    await page.getByRole('button', { name: 'More' }).click();
    await page.getByText('Search', { exact: true }).click();
    const field = page.locator('read-inline-search input');
    await expect.poll(() => field.evaluate((input) => input === document.activeElement)).toBe(true);
    await page.keyboard.type('god so');
    await expect.poll(() => page.locator('page-bible-read hl-s').allTextContents()).toEqual(['God so']);
    await field.fill('eternal life');
    const top = (verse: number) =>
      page.locator(`[data-verse="${verse}"] hl-s`).evaluate((hit) => hit.getBoundingClientRect().top);
    await expect.poll(() => top(15)).toBeLessThan(200);
    await page.keyboard.press('Enter');
    await expect.poll(() => top(15)).toBeLessThan(200);
    await page.keyboard.press('Escape');
    await expect.poll(() => page.locator('page-bible-read hl-s').count()).toBe(0);
  });
});
