/*
 * Opens texts by link, by button, by key and by stroke, and checks that the right one stands at
 * the right place through reloads, resizing, turning, lost connections, other translations and
 * dialogs. Places are measured as distances from the top of the window and compared before and
 * after a change. Where the layout may shift a little, the comparison allows for some pixels. The
 * pauses before a measurement or a reload matter, since scrolling, storing and fetching ahead go
 * on after the text is visible. Tests that provoke failures empty the reader's list of errors at
 * the end.
 */
import { describe, expect, test } from 'vitest';
import { drag, openText, openTextSettings } from './open-text';

describe('a text that is open', () => {
  test('opens at the verses of a link, with its words marked', async () => {
    // The link names module, book, chapter, two verses and then the words to be marked, with the
    // space encoded.
    const { page, verse } = await openText('#/en/bible/1/43/3/17,18/the%20world');
    await verse(17).locator('.text.selected hl-s').first().waitFor();
    // Verse 17 has "the world" three times, and each of them has to be marked.
    expect(await verse(17).locator('hl-s').allTextContents()).toEqual(['the world', 'the world', 'the world']);
    expect(await verse(18).locator('.selected').count()).toBe(1);
    const { y } = (await verse(17).boundingBox())!;
    // The verse has to stand in the upper part of the screen, but clear of its very edge.
    expect(y).toBeGreaterThan(60);
    expect(y).toBeLessThan(300);
    await page.reload();
    await page.locator('page-bible-read').first().waitFor();
    // A reload must restore the one text that was open and not put a second one on top of it.
    expect(await page.locator('page-bible-read').count()).toBe(1);
  });

  test('is there once after a reload, also when another tab has opened texts meanwhile', async () => {
    const { page, verse, title } = await openText('#/tabs/bible/bible-read/1/43/3');
    await verse(36).waitFor();
    await page.waitForTimeout(300);
    // A page of the same context shares its storage, so what this second tab stores about Genesis
    // 2 could disturb the first one when it reloads.
    const other = await page.context().newPage();
    await other.goto(page.url().replace('/43/3', '/1/2'));
    await other.locator('[data-verse="25"]').waitFor();
    await other.waitForTimeout(300);
    await page.reload();
    await verse(36).waitFor();
    expect(await page.locator('page-bible-read').count()).toBe(1);
    expect(await title()).toBe('John 3');
  });

  test('says whether its module is missing or the text in it', async () => {
    const { reader, page } = await openText('#/en/bible/99/43/3/16');
    await page.getByText("book that this text belongs to isn't there").waitFor();
    // There is no module 99, but module 1 and book 43 exist and only chapter 99 is lacking, so the
    // second message must differ from the first. Setting the hash changes the text without loading
    // the page again.
    await page.evaluate(() => (location.hash = '#/en/bible/1/43/99/1'));
    await page.getByText("doesn't contain this text").waitFor();
    // Both failures were provoked, so the errors they left are dropped.
    reader.errors.length = 0;
  });

  test('has what is to be seen below its bars, however many they are, and when the reader comes back', async () => {
    const { reader, page } = await openText('#/en', { size: 'phone' });
    await page.setViewportSize({ width: 390, height: 500 });
    // Measures from the lower edge of the bars to the lower edge of the verse. With bars down to
    // 110 and a verse 40 high, a top of 130 gives 60, while a top of 100 gives 30 and part of the
    // verse is hidden. So the whole verse is visible when the result exceeds its height.
    const belowBars = (verse: string) =>
      page.locator(`[data-verse="${verse}"] .text`).evaluate((text) => {
        const bars = text.closest('read-frame')!.querySelector('ion-header')!.getBoundingClientRect();
        return text.getBoundingClientRect().bottom - bars.bottom;
      });
    await page.evaluate(() => (location.hash = '#/en/songs/1/2/en-3'));
    await page.locator('[data-verse="en-3"] .selected').waitFor();
    await page.getByRole('button', { name: 'All', exact: true }).waitFor();
    const height = (await page.locator('[data-verse="en-3"] .text').boundingBox())!.height;
    await expect.poll(() => belowBars('en-3')).toBeGreaterThan(height);

    await page.evaluate(() => (location.hash = '#/tabs/bible/bible-read/1/43/6'));
    await page.locator('[data-verse="71"]').waitFor();
    await page.mouse.move(200, 300);
    // Scrolling down in several steps, as a reader does, sends the bars away.
    for (let i = 0; i < 6; i++) await page.mouse.wheel(0, 100);
    await page.locator('ion-header.away').waitFor({ state: 'attached' });
    await page.waitForTimeout(300);
    // The first line without bars; its verse may have begun above.
    const first = () =>
      page.locator('page-bible-read').evaluate((screen) => {
        // Bars that are away don't count, and the edge is then 0. A text must reach more than 20
        // pixels below the edge, so with lower ends at -5, 15 and 60 it is the third that is
        // taken.
        const bars = screen.querySelector('ion-header:not(.away)')?.getBoundingClientRect().bottom ?? 0;
        const texts = [...screen.querySelectorAll('.text')];
        return texts.find((text) => text.getBoundingClientRect().bottom > bars + 20)!.textContent.slice(0, 9);
      });
    const before = await first();
    await reader.openTab('Notes');
    await page.locator('page-notes').waitFor();
    await reader.openTab('Bible');
    await page.locator('page-bible-read ion-header:not(.away)').waitFor();
    // The bars were away before and are back now, so the text has to move down by itself for the
    // same verse to be the first one visible.
    await expect.poll(first).toBe(before);
  });

  test('opens a long verse in large type where the words of a link stand', async () => {
    // Esther 8:9 is known as the longest verse of the Bible, and the words of the link below stand
    // at its very end.
    const { reader, page } = await openText('#/en/bible/1/17/8/9', { size: 'phone' });
    await openTextSettings(page);
    // In type this large the verse takes up so much room that opening at its beginning could leave
    // the last words below the screen.
    for (let i = 0; i < 14; i++) await page.getByRole('button', { name: 'Larger text' }).click();
    await page.waitForTimeout(300);
    await reader.restart({ fragment: '#/en/bible/1/17/8/9/their%20language' });
    const words = reader.page.locator('hl-s').first();
    await words.waitFor();
    expect((await words.boundingBox())!.y).toBeLessThan(700);
  });

  test('holds the line when the window or the type changes', async () => {
    const { page, verse } = await openText('#/en/bible/1/43/3/20');
    const top = async () => Math.round((await verse(20).locator('.text').boundingBox())!.y);
    await verse(20).waitFor();
    await page.waitForTimeout(300);
    const before = await top();
    await page.setViewportSize({ width: 500, height: 900 });
    // With -1 as its precision the comparison allows for less than 5 pixels of difference, so 200
    // may become 204 but not 205.
    await expect.poll(top).toBeCloseTo(before, -1);
    await openTextSettings(page);
    for (let i = 0; i < 4; i++) await page.getByRole('button', { name: 'Larger text' }).click();
    await page.getByText('Font style II').click();
    await page.waitForTimeout(100);
    // Larger type and another font wrap every line anew, so a little more is allowed than for the
    // window alone.
    expect(Math.abs((await top()) - before)).toBeLessThan(8);
  });

  test('has the same line again when a phone was turned sideways, where the text is too short for its place', async () => {
    const { page, reader, verse } = await openText('#/en', { size: 'phone' });
    // The screens below it measure themselves too, which makes the browser scroll the text before its new shape is told.
    await reader.openTab('Bible');
    await page.getByText('John', { exact: true }).click();
    await page.getByRole('button', { name: '3', exact: true }).click();
    const top = async () => Math.round((await verse(28).locator('.text').boundingBox())!.y);
    await verse(28).waitFor();
    await page.waitForTimeout(500);
    await verse(28).evaluate(async (line) => {
      const { top } = line.getBoundingClientRect();
      // Scrolls at once by whatever is missing until the verse stands at 62. A verse at 500 is
      // moved by 438.
      await line.closest('ion-content')!.scrollByPoint(0, top - 62, 0);
    });
    await page.waitForTimeout(700);
    const before = await top();
    // The phone is turned sideways and back, and only the place after the return is compared, this
    // time to the exact pixel.
    for (const [width, height] of [
      [844, 390],
      [390, 844],
    ]) {
      await page.setViewportSize({ width, height });
      await page.waitForTimeout(700);
    }
    expect(await top()).toBe(before);
  });

  test('leaves the reader where he is, and not where he wrote before, when the window changes', async () => {
    const { page, verse } = await openText('#/tabs/bible/bible-read/1/43/6');
    await verse(4).locator('.text').click();
    await page.getByRole('button', { name: 'Annotate' }).click();
    await verse(4).locator('.annotation:focus').waitFor();
    await page.mouse.move(700, 500);
    await page.mouse.wheel(0, 1500);
    await page.waitForTimeout(500);
    // The field in verse 4 was the last to have the focus, and a change of the window can make a
    // browser scroll to such a field. The verse has to stay above the screen, where the wheel has
    // put it.
    await page.setViewportSize({ width: 1200, height: 600 });
    await page.waitForTimeout(300);
    expect((await verse(4).boundingBox())!.y).toBeLessThan(0);
  });

  test('has its bars at the end, also after a reload', async () => {
    const { page, verse } = await openText('#/tabs/bible/bible-read/1/1/5', { size: 'phone' });
    await verse(32).waitFor();
    // The button stands at the end of the chapter, so reaching it means scrolling down, which
    // otherwise hides the bars.
    await page.getByRole('button', { name: 'Mark as read' }).scrollIntoViewIfNeeded();
    await page.waitForTimeout(400);
    await page.reload();
    await verse(32).waitFor();
    // This button belongs to the bars, so its being visible shows that they are back after the
    // reload.
    await page.getByRole('button', { name: 'More' }).waitFor();
  });

  test('belongs together with its title and marks, however quickly the reader turns on', async () => {
    const { page, verse, title } = await openText('#/tabs/bible/bible-read/1/43/3');
    // Gives John 3 a place far down, which must not be carried over to the chapters that follow.
    await verse(36).evaluate((element) => element.scrollIntoView());
    await page.waitForTimeout(300);
    await page.keyboard.press('ArrowRight');
    // The second press doesn't wait for the first to finish, and both have to count, so the title
    // must reach John 5.
    await page.keyboard.press('ArrowRight');
    await expect.poll(title).toBe('John 5');
    await verse(47).locator('.text').click();
    await page.getByRole('button', { name: 'Blue' }).click();
    await page.getByRole('button', { name: 'Previous text' }).click();
    await expect.poll(title).toBe('John 4');
    // John 4 has a verse 47 as well, so a mark that was kept by verse number alone would show up
    // here.
    expect(await page.locator('page-bible-read hl-4').count()).toBe(0);
    // The place in John 3 is none of its own.
    expect((await verse(1).boundingBox())!.y).toBeGreaterThan(0);
    await page.getByRole('button', { name: 'Next text' }).click();
    await verse(47).locator('hl-4').first().waitFor();
  });

  test('stays when the next one cannot be had, and goes on when it can', async () => {
    const { reader, page, verse, title } = await openText('#/tabs/bible/bible-read/1/43/3');
    await verse(36).waitFor();
    // Gives the app time to fetch John 4 ahead before the connection is cut.
    await page.waitForTimeout(500);
    await reader.offline(true);
    const next = page.getByRole('button', { name: 'Next text' });
    await next.click();
    // The neighbour was fetched ahead.
    await expect.poll(title).toBe('John 4');
    await next.click();
    // John 5 could not be fetched ahead without a connection, so turning fails here, and the open
    // text has to stay with its title.
    await page.locator('ion-toast', { hasText: 'No internet connection' }).waitFor();
    expect(await title()).toBe('John 4');
    await reader.offline(false);
    await next.click();
    await expect.poll(title).toBe('John 5');
    reader.errors.length = 0;
  });

  test('stays open for whoever goes on in it while the next one is still on its way', async () => {
    const { page, verse, title } = await openText('#/tabs/bible/bible-read/1/43/3');
    const next = page.getByRole('button', { name: 'Next text' });
    // The empty function only fills the variable until the promise is made. A promise runs its
    // callback at once, so arrive is the real release before any request can wait for it.
    let arrive = () => {};
    const late = new Promise<void>((resolve) => (arrive = resolve));
    // Holds back John 5 until arrive is called. After that the promise stays resolved, and later
    // requests pass without waiting.
    await page.route('**/bible/1/43/5', async (route) => {
      await late;
      await route.continue();
    });
    await verse(36).waitFor();
    await next.click();
    await expect.poll(title).toBe('John 4');
    for (const number of [2, 4]) {
      await verse(number).locator('.text').click();
      await page.getByRole('button', { name: 'Bookmark', exact: true }).click();
    }
    // Who doesn't want to wait can go the other way.
    await next.click();
    await page.getByRole('button', { name: 'Previous text' }).click();
    await expect.poll(title).toBe('John 3');
    await next.click();
    await expect.poll(title).toBe('John 4');

    await next.click();
    // The reader opens a question about a bookmark while the turn is still waiting, so the text
    // that arrives next must not replace the one in use.
    await verse(2).locator('.bookmark').click();
    await page.locator('ion-alert').waitFor();
    arrive();
    await page.waitForTimeout(500);
    // A late turn would have happened during the pause, so one look is enough.
    expect(await title()).toBe('John 4');
    await page.locator('ion-alert').getByRole('button', { name: 'Delete' }).click();
    await verse(2).locator('.bookmark').waitFor({ state: 'detached' });
    // Only the bookmark that was asked about may go. The one on verse 4 was made to show that the
    // others are left alone.
    expect(await verse(4).locator('.bookmark').count()).toBe(1);
    // The turn that was dropped must not block a new one, which now finds John 5 free to load.
    await next.click();
    await expect.poll(title).toBe('John 5');
  });

  test('keeps the place of the reader who turns on and back, or takes another translation', async () => {
    const { page, verse, title } = await openText('#/tabs/bible/bible-read/1/43/6', { size: 'phone' });
    const top = async (number: number) => (await verse(number).locator('.text').boundingBox())!.y;
    await verse(71).waitFor();
    // Puts verse 28 in the middle, a place that opening the chapter afresh would not give by
    // chance.
    await verse(28).evaluate((element) => element.scrollIntoView({ block: 'center' }));
    await page.waitForTimeout(300);
    const before = await top(28);
    await drag(page, { x: 300, y: 400 }, { x: 60, y: 400 });
    await expect.poll(title).toBe('John 7');
    await drag(page, { x: 100, y: 400 }, { x: 360, y: 400 });
    await expect.poll(title).toBe('John 6');
    await expect.poll(() => top(28)).toBeCloseTo(before, -1);
    // A small turn of the wheel upwards brings back the bars with the button that is needed next.
    await page.mouse.wheel(0, -60);
    await page.getByRole('button', { name: 'John 6' }).click();
    await page.locator('ion-segment-button', { hasText: 'Translation' }).click();
    await page.getByText('American Standard').click();
    // This wording is that of the American Standard Version in verse 28, where the King James
    // Version has "What shall we do". Waiting for it makes sure that the new text is measured and
    // not the old one.
    await page.getByText('What must we do').waitFor();
    await page.waitForTimeout(300);
    // Another wording wraps otherwise, so the verse only has to be on the screen and not at the
    // same pixel.
    expect(await top(28)).toBeGreaterThan(60);
    expect(await top(28)).toBeLessThan(800);
  });

  test('is the same chapter in a translation that numbers its books otherwise', async () => {
    const { page, verse, title } = await openText('#/tabs/bible/bible-read/1/43/3');
    await verse(36).waitFor();
    await page.getByRole('button', { name: 'John 3' }).click();
    await page.locator('ion-segment-button', { hasText: 'Translation' }).click();
    await page.getByText('Beispielbibel').click();
    await expect.poll(title).toBe('Johannes 3');
    // The German title and the words of verse 16 together show that the same chapter was found by
    // its book and not by the number 43.
    await verse(16).getByText('Gott').first().waitFor();
    // It is the one on the Bible's home from now on.
    await page.getByRole('button', { name: 'Back' }).click();
    await page.getByText('BSP').first().waitFor();
  });

  test('stays open when the chosen translation does not have it', async () => {
    const { reader, page, verse, title } = await openText('#/tabs/bible/bible-read/1/18/3');
    await verse(26).waitFor();
    await page.getByRole('button', { name: 'Job 3' }).click();
    await page.locator('ion-segment-button', { hasText: 'Translation' }).click();
    await page.getByText('Beispielbibel').click();
    await page.getByText("doesn't contain this text").waitFor();
    // The message comes instead of the new text, and the old one keeps its place and title.
    expect(await title()).toBe('Job 3');
    reader.errors.length = 0;
  });

  test('does not pile up when its link is followed again and again', async () => {
    const { reader, page, verse } = await openText('#/en/bible/1/43/3/17');
    await verse(17).locator('.selected').waitFor();
    await page.waitForTimeout(500);
    // The second link leads to the same chapter with another verse, as if it were followed while
    // the text was still open.
    await reader.restart({ fragment: '#/en/bible/1/43/3/18' });
    await reader.page.locator('[data-verse="18"] .selected').waitFor();
    // A single step back has to reach the list of books, which it could not if both links had left
    // a text of their own.
    await reader.page.getByRole('button', { name: 'Back' }).click();
    await reader.page.getByText('Ps', { exact: true }).waitFor();
  });

  test("stays when the browser's Back closes a dialog", async () => {
    const { page, title } = await openText('#/tabs/bible/bible-read/1/43/3');
    await openTextSettings(page);
    await page.getByText('Font style II').waitFor();
    // The dialog has to use up this step back, so that the text below is not left.
    await page.goBack();
    await page.getByText('Font style II').waitFor({ state: 'detached' });
    // The reload opens whatever the address names, so it shows that the address still belongs to
    // John 3 too.
    await page.reload();
    await expect.poll(title).toBe('John 3');
  });
});
