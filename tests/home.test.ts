/*
 * Goes through the start screen and the search over all texts as a reader would, across restarts
 * of the app. The first test runs once for each setting and follows one verse from the search to a
 * mark and, after a kill, from the list of marks back to the text. The others cut off one source
 * of the search, and then the database of the page, to see that a failure is told and not shown as
 * an empty result. The steps of a test build on each other, since each goes on from the screen
 * that the last one left.
 */
import type { Page } from 'playwright-core';
import { describe, expect, test } from 'vitest';
import type { Setting } from '../src/platform/runtime';
import { Reader } from './stand-ins/reader';

const results = 'page-home-fulltext';
const tapOn = (page: Page, place: string, name: string) =>
  page.locator(place).getByRole('button', { name, exact: true }).click();

async function searchFor(page: Page, text: string): Promise<void> {
  await page.locator('home-search input').fill(text);
  await page.locator('home-search input').press('Enter');
}

// The same steps run three times; only the downloads differ between the settings.
describe.each<Setting>(['web', 'desktop', 'android'])('in the %s setting', (setting) => {
  test('a new reader chooses a language, searches all texts, marks what is found, and finds the mark a year later', async () => {
    const reader = await Reader.start(setting, { fragment: '' });
    const { page } = reader;
    await tapOn(page, 'page-home-welcome', 'Deutsch');
    await tapOn(page, 'page-home-welcome', 'Weiter');
    await page.locator('page-home-welcome').waitFor({ state: 'detached' });
    // Outside the web setting the test first downloads texts, and waits until KJV is listed as a
    // module, because the search below expects a hit in the Bible. The menu then leads back to the
    // start screen with its search field.
    if (setting !== 'web') {
      await tapOn(page, 'home-search', 'Herunterladen');
      await tapOn(page, 'page-bible', 'Herunterladen');
      await page.getByText('King James Version').click();
      await page.locator('page-bible .module', { hasText: 'KJV' }).waitFor();
      await page.locator('menu-button:visible').click();
      await tapOn(page, 'left-menu', 'Start');
    }
    await searchFor(page, 'lamp');
    await page.locator(`${results} .chip`, { hasText: 'Bibel' }).click();
    await page.locator(`${results} .hit`, { hasText: 'Psalms 119:105' }).first().click();

    const verse = (number: number) => page.locator(`page-bible-read [data-verse="${number}"]`);
    const mark = async (number: number) => {
      await verse(number).locator('.text').click();
      await tapOn(page, 'page-bible-read', 'Gelb');
      await verse(number).locator('hl-1').first().waitFor();
    };
    // The verse that was found flashes and has the found word marked, which shows that the right
    // place is open before the clock is changed.
    await page.locator('page-bible-read .flash[data-verse="105"] hl-s').waitFor();
    // Sets the clock of the page back by 365 × 86,400,000 ms, so that the next mark counts as a
    // year old. Only `Date.now` changes; `new Date()` without arguments still gives the real time.
    // The old function is kept in `today`, which has to hang on `window` for a later `evaluate` to
    // reach it.
    await page.evaluate(() => {
      const now = Date.now;
      Date.now = () => now() - 365 * 86_400_000;
      Object.assign(window, { today: () => (Date.now = now) });
    });
    await mark(105);
    // The clock has to be right again before verse 106 is marked: two marks of the same day would
    // give the list below no second day to open.
    await page.evaluate(() => (window as unknown as { today: () => void }).today());
    await mark(106);
    // A stroke back brings in the bars.
    await page.mouse.wheel(0, -200);
    await tapOn(page, 'page-bible-read', 'Zurück');
    await page.locator(`${results} .viewed`, { hasText: 'Psalms 119:105' }).waitFor();
    await page.waitForTimeout(300);

    // After the kill the results are expected to be back by themselves, with the hit still shown
    // as viewed, so both must have been stored before.
    await reader.restart({ killed: true });
    await reader.page.locator(`${results} .viewed`, { hasText: 'Psalms 119:105' }).waitFor();
    await tapOn(reader.page, results, 'Zurück');
    await tapOn(reader.page, 'home-highlights', 'Alle anzeigen');
    // `nth` counts from zero, so this is the second day in the list, the one with the mark of a
    // year ago.
    await reader.page.locator('page-highlights .day').nth(1).click();
    await reader.page.locator('page-highlights .entry', { hasText: 'Psalms 119:105' }).click();
    await reader.page.locator('page-bible-read .flash[data-verse="105"] hl-1').first().waitFor();
  });
});

test('a search over all texts tells what it could not search, and its options and earlier searches are kept', async () => {
  const reader = await Reader.start('web');
  const { page } = reader;
  // Only the request for the songs fails. The other sources still give hits, so the test sees
  // results and the message side by side.
  await page.route('**/songs/1?search*', (route) => route.abort());
  await searchFor(page, 'lamp');
  await page.locator(`${results} .hit`).first().waitFor();
  await page.getByText('Could not be searched: Songs').waitFor();
  // A source that failed is named in the message but gets no chip, which would look as if it had
  // been searched.
  expect(await page.locator(`${results} .chip`).allInnerTexts()).not.toContain('Songs');
  await page.unroute('**/songs/1?search*');
  await tapOn(page, results, 'Try again');
  await page.locator(`${results} .chip`, { hasText: 'Songs' }).waitFor();
  expect(await page.getByText('Could not be searched').count()).toBe(0);
  // The errors gathered so far come from the request that the test itself cut off, so they are
  // dropped before the second half.
  reader.errors.length = 0;

  await tapOn(page, results, 'Back');
  await tapOn(page, 'home-search', 'Advanced');
  const form = 'page-home-search-advanced';
  await tapOn(page, form, 'Poems');
  await page.locator(form).getByText('Part of word').click();
  // `kettl` is no whole word, so the hits below depend on the option for parts of words that was
  // chosen just before.
  await page.locator(`${form} input[type=search]`).fill('kettl');
  await tapOn(page, form, 'Search');
  await page.locator(`${results} .hit`).first().waitFor();
  expect(await page.locator(`${results} ion-title`).innerText()).toBe('"kettl" (P)');
  await page.waitForTimeout(400);
  // The results must come back without a new search, and Back must lead to the form with its chip
  // still pressed.
  await reader.restart();
  await reader.page.locator(`${results} .hit`).first().waitFor();
  await tapOn(reader.page, results, 'Back');
  await reader.page.locator(`${form} .chip[aria-pressed=true]`, { hasText: 'Poems' }).waitFor();
  await reader.page.locator(`${form} ion-segment-button`, { hasText: 'Recent searches' }).click();
  await reader.page.locator(`${form} .recent .entry`, { hasText: 'kettl' }).click();
  await reader.page.locator(`${results} .hit`).first().waitFor();
});

test('what the reader owns does not look lost while it cannot be read', async () => {
  const reader = await Reader.start('web');
  reader.expectTrouble();
  // An init script runs before the scripts of the page, but only from the next load on, hence the
  // reload below. Replacing the method on the prototype makes every later `indexedDB.open` of the
  // page throw at once.
  await reader.page.addInitScript(() => {
    IDBFactory.prototype.open = () => {
      throw new DOMException('Denied', 'SecurityError');
    };
    // Which has nothing to do with it.
    Object.defineProperty(navigator, 'onLine', { value: false });
  });
  await reader.page.reload();
  await reader.page.locator('home-notes', { hasText: 'Action failed' }).waitFor();
  await reader.page.locator('home-highlights', { hasText: 'Action failed' }).waitFor();
});
