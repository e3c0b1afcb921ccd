/*
 * Checks the full text search of the Bible page and the search inside an open chapter. The tests
 * share one way to start the web edition and one to type and send a search, then watch the list of
 * results, its order, its messages and the marks in the text. Requests are held back or the
 * network is cut to reach the moments between question and answer. What a test does builds on its
 * earlier steps, such as the options chosen and the searches already made.
 */
import type { Page } from 'playwright-core';
import { describe, expect, test } from 'vitest';
import { Reader, type ReaderOptions } from './stand-ins/reader';

const results = 'page-bible-fulltext';
const tapOn = (page: Page, place: string, name: string) =>
  page.locator(place).getByRole('button', { name, exact: true }).click();

async function searchFor(page: Page, text: string, taps = 1): Promise<void> {
  await page.locator('page-bible ion-segment-button', { hasText: 'Search' }).click();
  await page.locator('page-bible input[type=search]').fill(text);
  const button = page.locator('search-section').getByRole('button', { name: 'Search', exact: true });
  // Two taps arrive as one double click, quicker than the page could change in between.
  await button.click({ clickCount: taps });
}

describe('a search', () => {
  const open = async (fragment = '#/tabs/bible/bible-home/1', options?: ReaderOptions) => {
    const reader = await Reader.start('web', { ...options, fragment });
    return { reader, page: reader.page };
  };

  test('needs a word, keeps what was typed, and can be made again from the list of earlier ones', async () => {
    const { page } = await open();
    // Length alone is not enough: this is five characters long but has no letter or digit to look
    // for.
    await searchFor(page, ' ??? ');
    await page.getByText('Enter more than 2 characters to search').waitFor();
    expect(await page.locator(results).count()).toBe(0);
    await page.getByText('Part of word').click();
    await page.getByRole('button', { name: 'Book range' }).click();
    await page.getByRole('radio', { name: 'Gospels' }).click();
    await page.getByRole('button', { name: 'OK', exact: true }).click();
    // "Part of word" and the book range were chosen before this search, and both the title here
    // and the places found later show that they still hold.
    await searchFor(page, 'apothecar');
    await page.locator(results).getByText('No entries').waitFor();
    expect(await page.locator(`${results} ion-title`).innerText()).toBe('"apothecar" (P)');
    await tapOn(page, results, 'Back');
    await searchFor(page, 'lamp', 2);
    // An empty list would pass the check of the places below, so a hit has to be there first.
    await page.locator(`${results} .hit`).first().waitFor();
    const places = () => page.locator(`${results} .hit b`).allInnerTexts();
    const inOrder = await places();
    expect(inOrder.every((place) => /^(Matthew|Mark|Luke|John) /.test(place))).toBe(true);
    await tapOn(page, results, 'More');
    await page.locator('ion-popover').getByText('Sorting').click();
    await page.getByRole('radio', { name: '321' }).click();
    await page.getByRole('button', { name: 'OK', exact: true }).click();
    // The same hits have to come back exactly the other way round, none lost and none added.
    await expect.poll(places).toEqual(inOrder.toReversed());
    await tapOn(page, results, 'Back');
    // Three searches were sent but two are listed: the one without a word left nothing, and the
    // double tap on "lamp" made a single entry.
    expect(await page.locator('search-section .recent .entry').count()).toBe(2);
    await page.locator('search-section .recent .entry', { hasText: 'apothecar' }).click();
    await page.locator(results).getByText('No entries').waitFor();
  });

  test('that still goes on can already be told to show all', async () => {
    const { page } = await open();
    let arrive = () => {};
    // A promise runs its function at once, so "arrive" is already the one that resolves it when
    // the request comes to wait.
    const late = new Promise<void>((resolve) => (arrive = resolve));
    await page.route('**/bible/1?search=*', async (route) => {
      await late;
      await route.continue();
    });
    await searchFor(page, 'lamp');
    await page.locator(`${results} .chip`).first().click();
    // The tap gets time to take effect while the answer is still on its way; released sooner, it
    // might come after the hits.
    await page.waitForTimeout(200);
    arrive();
    await page.locator(`${results} .hit`).first().waitFor();
  });

  test('that fails says so, and can be tried again', async () => {
    const { reader, page } = await open();
    await searchFor(page, 'lamp');
    await page.locator(`${results} .hit`).first().waitFor();
    await tapOn(page, results, 'Back');
    await reader.offline(true);
    await searchFor(page, 'light');
    await page.locator(results).getByText('No internet connection').waitFor();
    await reader.offline(false);
    await tapOn(page, results, 'Try again');
    await page.locator(`${results} .hit`).first().waitFor();
    // Errors from the time without a network belong to this test, so they are taken off the list.
    reader.errors.length = 0;
  });

  test('inside a chapter marks as one types, and leads from hit to hit', async () => {
    const { page } = await open('#/tabs/bible/bible-read/1/43/3', { size: 'phone' });
    await page.locator('[data-verse="36"]').waitFor();
    await page.getByRole('button', { name: 'More' }).click();
    await page.locator('ion-popover').getByText('Search', { exact: true }).click();
    const field = page.locator('read-inline-search input');
    // The next words go to the keyboard and not to the field, so they would be lost if the field
    // didn't have the focus by itself.
    await expect.poll(() => field.evaluate((input) => input === document.activeElement)).toBe(true);
    await page.keyboard.type('god so');
    // Capitals make no difference, and the two words are marked as one hit.
    await expect.poll(() => page.locator('page-bible-read hl-s').allTextContents()).toEqual(['God so']);
    await field.fill('eternal life');
    const top = (verse: number) =>
      page.locator(`[data-verse="${verse}"] hl-s`).evaluate((hit) => hit.getBoundingClientRect().top);
    // The verse stands far down the chapter on a phone, so a top below 200 pixels shows that the
    // page has scrolled to it.
    await expect.poll(() => top(15)).toBeLessThan(200);
    const current = () =>
      page.evaluate(() => {
        // The current hit is no element but a range in the browser's highlight registry. The first
        // range is taken, and from its text the way leads up to the verse around it.
        const [hit] = CSS.highlights.get('current-hit') as unknown as Iterable<Range>;
        return hit.startContainer.parentElement!.closest<HTMLElement>('[data-verse]')!.dataset['verse'];
      });
    await field.fill('everlasting');
    // Enter leads from verse 16 to 36 and from the last hit round to the first again.
    for (const verse of ['16', '36', '16']) {
      await expect.poll(current).toBe(verse);
      await page.keyboard.press('Enter');
    }
    await page.keyboard.press('Escape');
    await expect.poll(() => page.locator('page-bible-read hl-s').count()).toBe(0);
  });
});
