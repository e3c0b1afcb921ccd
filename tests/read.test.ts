/*
 * Drives the running app through Playwright as a reader would and checks what the reading pages
 * show: the chapter, its marks, notes and place, and how these outlive restarts, deletions and
 * lost connections. The flow is the same throughout: a Reader is started, its page is clicked,
 * typed on or stroked, and the result is read from the document or the clipboard. Steps build on
 * one another, so a wait for something visible usually stands between an action and the next one.
 * Where nothing visible tells that the app has finished, a fixed pause takes its place.
 */
import type { Page } from 'playwright-core';
import { describe, expect, test } from 'vitest';
import type { Setting } from '../src/platform/runtime';
import { Reader, type ReaderOptions } from './stand-ins/reader';

/** Opens the Bible tab of an app in which nothing is installed yet, and gets a Bible. */
async function getBible(page: Page, title: string): Promise<void> {
  // The Bible page has to be showing already; callers click Bible in the bar first. The exact name
  // keeps other buttons whose name merely contains the word from matching.
  await page.locator('home-frame').getByRole('button', { name: 'Download', exact: true }).click();
  await page.getByText(title).click();
  // The Delete button belongs to an installed Bible, so its appearance is the sign that the
  // download is complete. Going on to the books sooner could find none.
  await page.getByRole('button', { name: `Delete ${title}` }).waitFor();
  await page.locator('page-bible ion-segment-button', { hasText: 'Books' }).click();
}

// Runs the whole journey once for each of the three settings, with the setting's name put in place
// of %s.
describe.each<Setting>(['web', 'desktop', 'android'])('in the %s setting', (setting) => {
  test('a reader finds the text, marks it, and finds marks and line again', async () => {
    const reader = await Reader.start(setting);
    // The helpers read reader.page when they are called, not once at the start, so they also work
    // on the page the reader has after a restart.
    const openBible = () =>
      reader.page
        .locator(setting === 'web' ? 'left-menu' : 'tab-bar')
        .getByRole('button', { name: 'Bible', exact: true })
        .click();
    const verse = (number: number) => reader.page.locator(`page-bible-read [data-verse="${number}"]`);
    const title = () => reader.page.locator('page-bible-read h1').textContent();

    await openBible();
    // In the web setting the text can be read without a download, so there is nothing to get
    // first.
    if (setting !== 'web') await getBible(reader.page, 'King James Version');
    // Without exact, every text containing "John" would match, and a click on several matches
    // fails.
    await reader.page.getByText('John', { exact: true }).click();
    // Chapter 2 is opened on purpose, so that chapter 3 has to be reached with the Next button.
    // John 2 ends with verse 25, so waiting for that verse means the whole chapter is there.
    await reader.page.getByRole('button', { name: '2', exact: true }).click();
    await verse(25).waitFor();
    await reader.page.getByRole('button', { name: 'Next text' }).click();
    // The title changes some time after the click. Polling reads it until it fits, where a single
    // read could still find John 2.
    await expect.poll(title).toBe('John 3');

    // A colour in two taps; then a bookmark.
    await verse(16).locator('.text').click();
    await reader.page.getByRole('button', { name: 'Yellow' }).click();
    // Yellow shows as hl-1 elements. A verse can hold several of them, and waitFor accepts a
    // single match, hence first().
    await verse(16).locator('hl-1').first().waitFor();
    await verse(17).locator('.text').click();
    await reader.page.getByRole('button', { name: 'Bookmark', exact: true }).click();
    await verse(17).getByRole('button', { name: 'Bookmarks' }).waitFor();

    // Verse 17, tapped for the bookmark, must no longer be selected here, or it would turn up in
    // the copy. The two taps add up to one selection with a gap.
    await verse(16).locator('.text').click();
    await verse(18).locator('.text').click();
    await reader.page.getByRole('button', { name: 'Copy', exact: true }).click();
    await reader.page.getByText('Verses copied').waitFor();
    const copied = await reader.page.evaluate(() => navigator.clipboard.readText());
    // The copy is the title and then one line for each selected verse, led by its number.
    // Splitting at either kind of line end keeps the check independent of the system's clipboard.
    expect(copied.split(/\r?\n/)).toEqual([
      'John 3',
      expect.stringMatching(/^16 For God so loved the world/),
      expect.stringMatching(/^18 He that believeth on him/),
    ]);
    await verse(16).locator('.text').click();
    await verse(18).locator('.text').click();
    await reader.page.getByRole('button', { name: 'Copy reference' }).click();
    await reader.page.getByText('Reference copied').waitFor();
    // Verses that don't adjoin are joined by a comma, so 16 and 18 without 17 give 16,18.
    expect(await reader.page.evaluate(() => navigator.clipboard.readText())).toBe('John 3:16,18');

    await verse(30).scrollIntoViewIfNeeded();
    await reader.page.getByRole('button', { name: 'Mark as read' }).click();
    // The button changes its name once the chapter counts as read; the same name is looked for
    // again after the restart.
    await reader.page.getByRole('button', { name: 'Mark as unread' }).waitFor();

    // Describes the reader's place as the first verse text that begins more than 150 pixels below
    // the top of the window, with its rounded position. If verses 11, 12 and 13 begin at 90, 170.4
    // and 240, the result is "12 at 170". The function runs inside the browser and can't use
    // variables of the test.
    const line = () =>
      reader.page.evaluate(() => {
        const texts = [...document.querySelectorAll('page-bible-read .text')];
        const text = texts.find((element) => element.getBoundingClientRect().top > 150)!;
        return `${text.closest('[data-verse]')!.getAttribute('data-verse')} at ${Math.round(text.getBoundingClientRect().top)}`;
      });
    await verse(12).evaluate((element) => element.scrollIntoView({ block: 'center' }));
    // Gives the scrolling time to settle and the app time to take note of the place before it is
    // killed. Nothing on the page tells when that is done.
    await reader.page.waitForTimeout(600);
    const before = await line();

    await reader.restart({ killed: true });
    // No book or chapter is chosen after the restart: opening the Bible must by itself lead back
    // to John 3.
    await openBible();
    await verse(16).locator('hl-1').first().waitFor();
    // The place is compared once, without polling, so it is read after the marks have appeared,
    // and it must agree to the pixel.
    expect(await line()).toBe(before);
    await verse(17).getByRole('button', { name: 'Bookmarks' }).waitFor();
    await reader.page.getByRole('button', { name: 'Mark as unread' }).waitFor();
  });
});

async function openTextSettings(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'More' }).click();
  await page.locator('ion-popover').getByText('Text settings').click();
}

/** A finger that goes from one place to another. */
async function drag(page: Page, from: { x: number; y: number }, to: { x: number; y: number }): Promise<void> {
  // Playwright's own touchscreen can tap but not drag, so the touches go straight to the browser
  // over the DevTools protocol, which works with Chromium alone.
  const touches = await page.context().newCDPSession(page);
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    touches.send('Input.dispatchTouchEvent', { type, touchPoints });
  // One finger is one touch point. The touchEnd below is sent with an empty list, as the protocol
  // demands, because no finger is left on the glass.
  await send('touchStart', from);
  // Eight even steps make the stroke a movement instead of a jump. From x 300 to x 60 each step is
  // 30 to the left: 270, 240 and so on, and the eighth lands exactly on 60.
  for (let part = 1; part <= 8; part++) {
    await send('touchMove', { x: from.x + ((to.x - from.x) * part) / 8, y: from.y + ((to.y - from.y) * part) / 8 });
  }
  await send('touchEnd');
}

test('a long text can be crossed on a phone with one stroke', async () => {
  const { page } = await Reader.start('android');
  await page.locator('tab-bar').getByRole('button', { name: 'Bible', exact: true }).click();
  await getBible(page, 'King James Version');
  await page.getByText('Ps', { exact: true }).click();
  await page.getByRole('button', { name: '119', exact: true }).click();
  // Psalm 119 ends with verse 176. Attached asks merely that the verse is in the document, far
  // below the window as it is.
  await page.locator('[data-verse="176"]').waitFor({ state: 'attached' });
  // Until the page has slid in, it takes no touches.
  await page.waitForTimeout(700);
  // A first, ordinary stroke scrolls the text by some 300 pixels, and then the thumb for long
  // texts is waited for.
  await drag(page, { x: 200, y: 600 }, { x: 200, y: 300 });
  const thumb = page.locator('read-scroll-thumb');
  await thumb.waitFor();
  const { x, y } = (await thumb.boundingBox())!;
  // Takes hold of the thumb a little inside its corner and pulls it to the bottom. The last
  // verse's position is measured from the top of the window, so a value below 800 means it has
  // come into view.
  await drag(page, { x: x + 30, y: y + 25 }, { x: x + 30, y: 840 });
  await expect.poll(async () => (await page.locator('[data-verse="176"]').boundingBox())!.y).toBeLessThan(800);
});

test('marks outlive their module, unless the user says otherwise', async () => {
  const { page } = await Reader.start('desktop');
  const verse = page.locator('page-bible-read [data-verse="16"]');
  const section = (name: string) => page.locator('page-bible ion-segment-button', { hasText: name });
  const openJohn3 = async () => {
    await page.getByText('John', { exact: true }).click();
    await page.getByRole('button', { name: '3', exact: true }).click();
    await verse.waitFor();
  };
  // Deletes the Bible, gives the answer to the question that follows, downloads the Bible again
  // and returns to John 3. It begins on the open chapter and ends there, so it can be called twice
  // in a row.
  const deleteBible = async (answer: string) => {
    // The bars are there again on the way up.
    await page.mouse.move(600, 400);
    // The wheel acts on what lies under the pointer, so the pointer is moved over the text first.
    await page.mouse.wheel(0, -500);
    await page.locator('page-bible-read').getByRole('button', { name: 'Bible' }).click();
    await section('Manage').click();
    await page.getByRole('button', { name: 'Delete King James Version' }).click();
    await page.locator('ion-alert').getByRole('button', { name: answer, exact: true }).click();
    // The old button has to be gone before the download starts. Otherwise the wait for the new one
    // would be met by the old one at once.
    await page.getByRole('button', { name: 'Delete King James Version' }).waitFor({ state: 'detached' });
    await page.locator('page-bible').getByText('King James Version').click();
    await page.getByRole('button', { name: 'Delete King James Version' }).waitFor();
    await section('Books').click();
    await openJohn3();
  };
  await page.locator('tab-bar').getByRole('button', { name: 'Bible', exact: true }).click();
  await getBible(page, 'King James Version');
  await openJohn3();
  await verse.locator('.text').click();
  await page.getByRole('button', { name: 'Yellow' }).click();
  await verse.locator('hl-1').first().waitFor();
  await deleteBible('Keep');
  await verse.locator('hl-1').first().waitFor();
  await deleteBible('Delete');
  // A missing mark can't be waited for. The pause gives a mark that is drawn after its verse time
  // to appear, so that a count of 0 doesn't merely come too early.
  await page.waitForTimeout(300);
  expect(await verse.locator('hl-1').count()).toBe(0);
});

describe('a text that is open', () => {
  // Starts the web app and then starts it again at the given address. The page is taken after that
  // restart, and a test that restarts once more has to go through reader.page again.
  const open = async (fragment: string, options: ReaderOptions = {}) => {
    const reader = await Reader.start('web', options);
    await reader.restart({ fragment });
    const { page } = reader;
    const verse = (number: number) => page.locator(`[data-verse="${number}"]`);
    const title = () => page.locator('page-bible-read h1').textContent();
    return { reader, page, verse, title };
  };

  test('opens at the verses of a link, with its words marked', async () => {
    // In the address, 43/3 is John 3, followed by the verses to select and the words to mark, with
    // %20 for the space.
    const { page, verse } = await open('#/en/bible/1/43/3/17,18/the%20world');
    await verse(17).locator('.text.selected hl-s').first().waitFor();
    // Verse 17 has "the world" three times in this translation, and each occurrence is marked by
    // itself. Verse 18 is selected too, though it doesn't contain the words.
    expect(await verse(17).locator('hl-s').allTextContents()).toEqual(['the world', 'the world', 'the world']);
    expect(await verse(18).locator('.selected').count()).toBe(1);
    const { y } = (await verse(17).boundingBox())!;
    expect(y).toBeGreaterThan(60);
    expect(y).toBeLessThan(300);
    await page.reload();
    await page.locator('page-bible-read').first().waitFor();
    // After a reload the link must not put a second reading page on top of the first. The wait
    // above uses first() so that two pages would be reported by this count.
    expect(await page.locator('page-bible-read').count()).toBe(1);
  });

  test('opens a long verse in large type where the words of a link stand', async () => {
    const { reader, page } = await open('#/en/bible/1/17/8/9', { size: 'phone' });
    await openTextSettings(page);
    // The type is enlarged in a first visit, and the size has to hold over the restart that
    // follows.
    for (let i = 0; i < 14; i++) await page.getByRole('button', { name: 'Larger text' }).click();
    await page.waitForTimeout(300);
    // These words end Esther 8:9, a very long verse. In large type on a phone, showing the verse's
    // beginning would leave them below the window, so the app has to scroll to the words
    // themselves.
    await reader.restart({ fragment: '#/en/bible/1/17/8/9/their%20language' });
    const words = reader.page.locator('hl-s').first();
    await words.waitFor();
    expect((await words.boundingBox())!.y).toBeLessThan(700);
  });

  test('holds the line when the window or the type changes', async () => {
    const { page, verse } = await open('#/en/bible/1/43/3/20');
    const top = async () => Math.round((await verse(20).locator('.text').boundingBox())!.y);
    await verse(20).waitFor();
    await page.waitForTimeout(300);
    const before = await top();
    await page.setViewportSize({ width: 500, height: 900 });
    // A precision of -1 allows a difference of less than 5 pixels: with 200 before, 196 passes and
    // 205 doesn't. The narrower window breaks the lines anew, so the text above the verse changes
    // its height.
    await expect.poll(top).toBeCloseTo(before, -1);
    await openTextSettings(page);
    for (let i = 0; i < 4; i++) await page.getByRole('button', { name: 'Larger text' }).click();
    await page.getByText('Font style II').click();
    await page.waitForTimeout(100);
    expect(Math.abs((await top()) - before)).toBeLessThan(8);
  });

  test('has its bars at the end, also after a reload', async () => {
    const { page, verse } = await open('#/tabs/bible/bible-read/1/1/5', { size: 'phone' });
    await verse(32).waitFor();
    // The button stands at the end of the chapter, so the reload happens with the text scrolled
    // all the way down.
    await page.getByRole('button', { name: 'Mark as read' }).scrollIntoViewIfNeeded();
    await page.waitForTimeout(400);
    await page.reload();
    await verse(32).waitFor();
    await page.getByRole('button', { name: 'More' }).waitFor();
  });

  test('belongs together with its title and marks, however quickly the reader turns on', async () => {
    const { page, verse, title } = await open('#/tabs/bible/bible-read/1/43/3');
    await verse(36).waitFor();
    const next = page.getByRole('button', { name: 'Next text' });
    // There is deliberately no wait between the clicks: the second may come while the first turn
    // is still under way, and both must count, from John 3 to John 5.
    await next.click();
    await next.click();
    await expect.poll(title).toBe('John 5');
    await verse(47).locator('.text').click();
    await page.getByRole('button', { name: 'Blue' }).click();
    await page.getByRole('button', { name: 'Previous text' }).click();
    await expect.poll(title).toBe('John 4');
    // John 4 has a verse 47 as well, so a mark kept by verse number alone would show up here as
    // hl-4.
    expect(await page.locator('page-bible-read hl-4').count()).toBe(0);
    await next.click();
    await verse(47).locator('hl-4').first().waitFor();
  });

  test('stays when the next one cannot be had, and goes on when it can', async () => {
    const { reader, page, verse, title } = await open('#/tabs/bible/bible-read/1/43/3');
    await verse(36).waitFor();
    // Leaves time for John 4 to be fetched before the connection is cut. John 5 isn't there yet,
    // so the second turn fails.
    await page.waitForTimeout(500);
    await reader.offline(true);
    const next = page.getByRole('button', { name: 'Next text' });
    await next.click();
    // The neighbour was fetched ahead.
    await expect.poll(title).toBe('John 4');
    await next.click();
    await page.getByText('Action failed').waitFor();
    expect(await title()).toBe('John 4');
    await reader.offline(false);
    await next.click();
    await expect.poll(title).toBe('John 5');
    // The failure was provoked here, so the errors gathered on the way are dropped. Setting the
    // length empties the same array instead of replacing it.
    reader.errors.length = 0;
  });

  test('keeps the place of the reader who turns on and back, or takes another translation', async () => {
    const { page, verse, title } = await open('#/tabs/bible/bible-read/1/43/6', { size: 'phone' });
    const top = async (number: number) => (await verse(number).locator('.text').boundingBox())!.y;
    await verse(71).waitFor();
    await verse(28).evaluate((element) => element.scrollIntoView({ block: 'center' }));
    await page.waitForTimeout(300);
    const before = await top(28);
    // A stroke to the left leads to the next chapter, one to the right back to the one before.
    await drag(page, { x: 300, y: 400 }, { x: 60, y: 400 });
    await expect.poll(title).toBe('John 7');
    await drag(page, { x: 100, y: 400 }, { x: 360, y: 400 });
    await expect.poll(title).toBe('John 6');
    await expect.poll(() => top(28)).toBeCloseTo(before, -1);
    await page.mouse.wheel(0, -60);
    await page.getByRole('button', { name: 'John 6' }).click();
    await page.locator('ion-segment-button', { hasText: 'Translation' }).click();
    await page.getByText('American Standard').click();
    // The King James Version has "What shall we do" in this verse, so the wording shows that the
    // other translation has arrived.
    await page.getByText('What must we do').waitFor();
    await page.waitForTimeout(300);
    // Another translation breaks its lines differently, so verse 28 need not stand at the same
    // height; it has to be within the window.
    expect(await top(28)).toBeGreaterThan(60);
    expect(await top(28)).toBeLessThan(800);
  });

  test('is the same chapter in a translation that numbers its books otherwise', async () => {
    const { page, verse, title } = await open('#/tabs/bible/bible-read/1/43/3');
    await verse(36).waitFor();
    await page.getByRole('button', { name: 'John 3' }).click();
    await page.locator('ion-segment-button', { hasText: 'Translation' }).click();
    await page.getByText('Beispielbibel').click();
    await expect.poll(title).toBe('Johannes 3');
    await verse(16).getByText('Gott').first().waitFor();
    // It is the one on the Bible's home from now on.
    await page.getByRole('button', { name: 'Back' }).click();
    await page.getByText('BSP').first().waitFor();
  });

  test('stays open when the chosen translation does not have it', async () => {
    const { reader, page, verse, title } = await open('#/tabs/bible/bible-read/1/18/3');
    await verse(26).waitFor();
    await page.getByRole('button', { name: 'Job 3' }).click();
    await page.locator('ion-segment-button', { hasText: 'Translation' }).click();
    await page.getByText('Beispielbibel').click();
    await page.getByText("doesn't contain this text").waitFor();
    // The title is read after the message has appeared, when the change of translation has already
    // been refused.
    expect(await title()).toBe('Job 3');
    reader.errors.length = 0;
  });

  test('does not pile up when its link is followed again and again', async () => {
    const { reader, page, verse } = await open('#/en/bible/1/43/3/17');
    await verse(17).locator('.selected').waitFor();
    await page.waitForTimeout(500);
    await reader.restart({ fragment: '#/en/bible/1/43/3/18' });
    await reader.page.locator('[data-verse="18"] .selected').waitFor();
    // Two links were followed, yet a single Back must lead to the list of books and not to the
    // text with verse 17 selected.
    await reader.page.getByRole('button', { name: 'Back' }).click();
    await reader.page.getByText('Ps', { exact: true }).waitFor();
  });

  test('can be read and marked with the keyboard alone', async () => {
    const { page, verse } = await open('#/tabs/bible/bible-read/1/43/3');
    await verse(36).waitFor();
    // The text has the keys at once.
    await page.keyboard.press('ArrowDown');
    await page.keyboard.press('ArrowDown');
    await page.keyboard.press('Enter');
    // The first arrow goes to verse 1 and the second to verse 2, which Enter then selects. Escape
    // drops the selection but leaves the keyboard on the verse, so the next Enter selects it
    // again.
    await verse(2).locator('.selected').waitFor();
    await page.keyboard.press('Escape');
    await expect.poll(() => page.locator('.text.selected').count()).toBe(0);
    await page.keyboard.press('Enter');
    // Pressing a key on the button moves the focus there. After the colour is applied, the focus
    // must return to verse 2, so that the next arrow leads to verse 3.
    await page.getByRole('button', { name: 'Yellow' }).press('Enter');
    await verse(2).locator('hl-1').first().waitFor();
    // The keyboard is where it was.
    await page.keyboard.press('ArrowDown');
    await page.keyboard.press('Enter');
    await verse(3).locator('.selected').waitFor();
    await page.keyboard.press('Escape');
    // The keys go on from where the reader has scrolled to.
    await page.mouse.move(600, 400);
    await page.mouse.wheel(0, 600);
    await page.waitForTimeout(300);
    await page.keyboard.press('ArrowDown');
    expect((await page.locator('.text:focus').boundingBox())!.y).toBeGreaterThan(0);
    // Counting on from verse 3 would give verse 4. After the scrolling, the arrow must instead
    // choose a verse that is in the window.
    expect(await verse(4).locator('.text:focus').count()).toBe(0);
    await page.keyboard.press('ArrowRight');
    // John 3 has 36 verses, so a verse 54 proves that the next chapter is open.
    await verse(54).waitFor();
  });

  test('turns one chapter for a stroke of the finger, and leaves the edge to the menu', async () => {
    const { page, title } = await open('#/tabs/bible/bible-read/1/43/3', { size: 'phone' });
    await expect.poll(title).toBe('John 3');
    await drag(page, { x: 100, y: 400 }, { x: 380, y: 400 });
    await expect.poll(title).toBe('John 2');
    // The direction is the same as before, but the finger starts 10 pixels from the edge instead
    // of 100, so the menu opens and the chapter stays.
    await drag(page, { x: 10, y: 400 }, { x: 300, y: 400 });
    await page.locator('ion-menu.show-menu').waitFor();
    // The browser's own gesture would have gone back by now.
    await page.waitForTimeout(500);
    expect(await title()).toBe('John 2');
  });

  test('shows the verse that was tapped, also where the tools appear', async () => {
    const { page, verse } = await open('#/en/bible/1/19/119/100', { size: 'phone' });
    await verse(100).locator('.selected').waitFor();
    await page.keyboard.press('Escape');
    await page.locator('.tools').waitFor({ state: 'detached' });
    // The tap falls near the lower edge, where the tools then appear. The text has to move up
    // until its bottom is no lower than their top, with one pixel allowed for rounding.
    await page.mouse.click(200, 840);
    const tapped = (await page.locator('.text.selected').boundingBox())!;
    const tools = (await page.locator('.tools').boundingBox())!;
    expect(tapped.y + tapped.height).toBeLessThanOrEqual(tools.y + 1);
  });

  test("stays when the browser's Back closes a dialog", async () => {
    const { page, title } = await open('#/tabs/bible/bible-read/1/43/3');
    await openTextSettings(page);
    await page.getByText('Font style II').waitFor();
    await page.goBack();
    await page.getByText('Font style II').waitFor({ state: 'detached' });
    // The reload shows that the address still is that of the text after Back has closed the
    // dialog.
    await page.reload();
    await expect.poll(title).toBe('John 3');
  });

  test('takes notes under its verses as quickly as they are typed, and has every word again', async () => {
    const { reader, page, verse } = await open('#/tabs/bible/bible-read/1/43/3');
    await verse(2).locator('.text').click();
    await page.getByRole('button', { name: 'Annotate' }).click();
    await verse(2).locator('.annotation:focus').waitFor();
    // The keys that turn chapters and choose verses are only letters here.
    await page.keyboard.type('By night? Why ');
    // The caret steps back over the final space, so the next words go between "Why" and that
    // space: "Whynot by day ". In the text itself the same key would turn the chapter.
    await page.keyboard.press('ArrowLeft');
    await page.keyboard.type('not by day');
    // And from the field they lead on to the next chapter.
    await page.keyboard.press('Escape');
    await page.keyboard.press('ArrowRight');
    await verse(54).waitFor();
    await page.getByRole('button', { name: 'Previous text' }).click();
    await expect.poll(() => verse(2).locator('.annotation').textContent()).toBe('By night? Whynot by day ');
    await verse(2).locator('.annotation').click();
    await page.keyboard.press('End');
    await page.keyboard.type('!');
    // Lets the note be stored before the app is killed, which leaves it no chance to finish later.
    await page.waitForTimeout(2000);
    await reader.restart({ killed: true, fragment: '#/tabs/bible/bible-read/1/43/3' });
    const again = reader.page.locator('[data-verse="2"]');
    await expect.poll(() => again.locator('.annotation').textContent()).toBe('By night? Whynot by day !');

    await again.locator('.text').click();
    await reader.page.getByRole('button', { name: 'Copy', exact: true }).click();
    await reader.page.getByText('Verses copied').waitFor();
    const copied = await reader.page.evaluate(() => navigator.clipboard.readText());
    // The note follows its verse on a line of its own in square brackets. The pattern covers the
    // whole copy, so nothing may stand before or after it.
    expect(copied).toMatch(/^John 3\r?\n2 The same came .* with him\.\r?\n\[By night\? Whynot by day !\]$/);
  });

  test('colours the very words that were selected', async () => {
    const { page, verse } = await open('#/tabs/bible/bible-read/1/43/3');
    await verse(16).scrollIntoViewIfNeeded();
    const select = () =>
      verse(16).evaluate((element) => {
        const walker = document.createTreeWalker(element.querySelector('.text')!, NodeFilter.SHOW_TEXT);
        for (let node = walker.nextNode(); node; node = walker.nextNode()) {
          const at = node.textContent!.indexOf('so loved');
          if (at >= 0) getSelection()!.setBaseAndExtent(node, at, node, at + 'so loved'.length);
        }
      });
    await select();
    await page.getByRole('button', { name: 'Green' }).click();
    await expect.poll(() => verse(16).locator('hl-0').allTextContents()).toEqual(['so loved']);

    // In another chapter nothing is selected.
    await select();
    await page.getByRole('button', { name: 'Green' }).waitFor();
    await page.mouse.move(600, 400);
    await page.mouse.wheel(0, -500);
    await page.getByRole('button', { name: 'John 3' }).click();
    await page.locator('ion-modal').getByText('4', { exact: true }).click();
    await verse(54).waitFor();
    // The colours are offered for a selection, so their disappearance shows that the one from John
    // 3 wasn't carried into John 4.
    await page.getByRole('button', { name: 'Green' }).waitFor({ state: 'detached' });
  });
});
