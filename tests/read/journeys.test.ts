/*
 * Plays whole journeys from the start of the app: getting the King James Version, choosing a book
 * and chapter, marking verses, and looking for the marks afterwards. The first journey runs once
 * in each of three settings, while the other two are tied to a phone and to the desktop. Marks and
 * reading place have to survive a restart, and marks even the deletion of their module if the user
 * keeps them. Each test needs its module before it can open a text.
 */
import { describe, expect, test } from 'vitest';
import type { Setting } from '../../src/platform/runtime';
import { Reader } from '../stand-ins/reader';
import { drag } from './open-text';

describe.each<Setting>(['web', 'desktop', 'android'])('in the %s setting', (setting) => {
  test('a reader finds the text, marks it, and finds marks and line again', async () => {
    const reader = await Reader.start(setting);
    // These are functions and not fixed locators, so they read reader.page on each call and still
    // work after the restart below.
    const verse = (number: number) => reader.page.locator(`page-bible-read [data-verse="${number}"]`);
    const title = () => reader.page.locator('page-bible-read h1').textContent();

    await reader.getModules('Bible', 'King James Version');
    await reader.page.getByText('John', { exact: true }).click();
    // Exact keeps 12, 20 and 21 from matching as well. The journey enters at John 2, whose last
    // verse is 25, and reaches John 3 by turning.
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

    // Two verses with a gap between them are chosen. Verse 17 was selected for its bookmark
    // earlier and must not turn up in the copy.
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
    await verse(16).locator('.text').click();
    await verse(18).locator('.text').click();
    await reader.page.getByRole('button', { name: 'Copy reference' }).click();
    await reader.page.getByText('Reference copied').waitFor();
    // Verses that don't follow each other are joined with a comma, since a range would take in
    // verse 17.
    expect(await reader.page.evaluate(() => navigator.clipboard.readText())).toBe('John 3:16,18');

    await verse(30).scrollIntoViewIfNeeded();
    await reader.page.getByRole('button', { name: 'Mark as read' }).click();
    // The button takes the opposite name once the chapter counts as read, so the name shows the
    // state, also after the restart.
    await reader.page.getByRole('button', { name: 'Mark as unread' }).waitFor();

    // Tells the reading place as one string, so that verse and height are compared together. With
    // tops at -40, 90 and 180 the third text is taken, because it is the first below 150, and if
    // it is verse 12 the answer is "12 at 180".
    const line = () =>
      reader.page.evaluate(() => {
        const texts = [...document.querySelectorAll('page-bible-read .text')];
        const text = texts.find((element) => element.getBoundingClientRect().top > 150)!;
        return `${text.closest('[data-verse]')!.getAttribute('data-verse')} at ${Math.round(text.getBoundingClientRect().top)}`;
      });
    await verse(12).evaluate((element) => element.scrollIntoView({ block: 'center' }));
    // The place has to settle before it is measured, and the app needs time to note it before it
    // is killed.
    await reader.page.waitForTimeout(600);
    const before = await line();

    await reader.restart({ killed: true });
    await reader.openTab('Bible');
    await verse(16).locator('hl-1').first().waitFor();
    // The place is compared once and not polled, so it has to be right as soon as the marks are
    // there.
    expect(await line()).toBe(before);
    await verse(17).getByRole('button', { name: 'Bookmarks' }).waitFor();
    await reader.page.getByRole('button', { name: 'Mark as unread' }).waitFor();
  });
});

test('a long text can be crossed on a phone with one stroke', async () => {
  const reader = await Reader.start('android');
  const { page } = reader;
  await reader.getModules('Bible', 'King James Version');
  await page.getByText('Ps', { exact: true }).click();
  await page.getByRole('button', { name: '119', exact: true }).click();
  // Verse 176 ends Psalm 119. It only has to be in the document here, since the strokes below are
  // what brings it up.
  await page.locator('[data-verse="176"]').waitFor({ state: 'attached' });
  // Until the page has slid in, it takes no touches.
  await page.waitForTimeout(700);
  // This short stroke scrolls the text a little, and the thumb appears because of it.
  await drag(page, { x: 200, y: 600 }, { x: 200, y: 300 });
  const thumb = page.locator('read-scroll-thumb');
  await thumb.waitFor();
  const { x, y } = (await thumb.boundingBox())!;
  // The thumb is gripped a little inside its corner and pulled straight down to 840, near the
  // lower end of the screen.
  await drag(page, { x: x + 30, y: y + 25 }, { x: x + 30, y: 840 });
  // The height counts from the top of the window, so a value below 800 means that the last verse
  // has come into view.
  await expect.poll(async () => (await page.locator('[data-verse="176"]').boundingBox())!.y).toBeLessThan(800);
});

test('marks outlive their module, unless the user says otherwise', async () => {
  const reader = await Reader.start('desktop');
  const { page } = reader;
  const verse = page.locator('page-bible-read [data-verse="16"]');
  const section = (name: string) => page.locator('page-bible ion-segment-button', { hasText: name });
  const openJohn3 = async () => {
    await page.getByText('John', { exact: true }).click();
    await page.getByRole('button', { name: '3', exact: true }).click();
    await verse.waitFor();
  };
  // Deletes the module, gets it again and opens the same chapter. The answer names the button in
  // the alert and so decides whether the marks stay.
  const deleteBible = async (answer: string) => {
    // The bars are there again on the way up.
    await page.mouse.move(600, 400);
    await page.mouse.wheel(0, -500);
    await page.locator('page-bible-read').getByRole('button', { name: 'Bible' }).click();
    await section('Manage').click();
    await page.getByRole('button', { name: 'Delete King James Version' }).click();
    await page.locator('ion-alert').getByRole('button', { name: answer, exact: true }).click();
    // The delete button is there only while the module is. Its going proves the deletion, and its
    // return below proves that the module has been fetched again.
    await page.getByRole('button', { name: 'Delete King James Version' }).waitFor({ state: 'detached' });
    await page.locator('page-bible').getByText('King James Version').click();
    await page.getByRole('button', { name: 'Delete King James Version' }).waitFor();
    await section('Books').click();
    await openJohn3();
  };
  await reader.getModules('Bible', 'King James Version');
  await openJohn3();
  await verse.locator('.text').click();
  await page.getByRole('button', { name: 'Yellow' }).click();
  await verse.locator('hl-1').first().waitFor();
  // Keep has to come first, because the mark that it spares is the one that Delete takes away
  // afterwards.
  await deleteBible('Keep');
  await verse.locator('hl-1').first().waitFor();
  await deleteBible('Delete');
  // A mark could still be drawn after its verse, so counting at once might find none too early.
  await page.waitForTimeout(300);
  expect(await verse.locator('hl-1').count()).toBe(0);
});
