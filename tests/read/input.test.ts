/*
 * Drives an open chapter with the keyboard, the mouse, finger strokes and the clipboard, and
 * checks what the page then shows. Each test opens its own text through openText, which hands back
 * the page, a verse locator by number and the title, and for some tests the reader that can
 * restart the app. The steps inside a test build on each other, since a selection or focus left by
 * one step decides what the next key or click does. Changes that are expected are waited for or
 * polled, while a change that must not come is given a fixed pause and then checked once.
 */
import { describe, expect, test } from 'vitest';
import { drag, openText } from './open-text';

describe('a text that is open', () => {
  test('can be read and marked with the keyboard alone', async () => {
    const { page, verse, title } = await openText('#/tabs/bible/bible-read/1/43/3');
    // Verse 36 is the last of John 3, so the whole chapter is there before the first key is sent.
    await verse(36).waitFor();
    // The text has the keys at once.
    await page.keyboard.press('ArrowDown');
    await page.keyboard.press('ArrowDown');
    await page.keyboard.press('Enter');
    await verse(2).locator('.selected').waitFor();
    await page.keyboard.press('Escape');
    await expect.poll(() => page.locator('.text.selected').count()).toBe(0);
    // No arrow key comes before this Enter. It selects verse 2 again only if Escape has dropped
    // the selection but kept the place of the keyboard.
    await page.keyboard.press('Enter');
    // Pressing a key on a locator focuses it first, so the focus leaves the text for the button
    // here. The next arrow key has to find its way back to verse 2 and go on to 3.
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
    // The wheel call returns before the scrolling is done, and an arrow key sent too early would
    // still start from the old place.
    await page.waitForTimeout(300);
    await page.keyboard.press('ArrowDown');
    expect((await page.locator('.text:focus').boundingBox())!.y).toBeGreaterThan(0);
    // Verse 3 was the last one chosen, so a key that ignored the scrolling would have landed on
    // verse 4.
    expect(await verse(4).locator('.text:focus').count()).toBe(0);
    await page.keyboard.press('ArrowRight');
    // John 3 ends at verse 36 and John 4 at 54, so verse 54 proves that the chapter has turned.
    await verse(54).waitFor();
    // A text that was chosen in a dialog has the keys when that has gone.
    await page.getByRole('button', { name: 'John 4' }).click();
    // Without exact the 5 would also match 15, and a click on more than one match fails.
    await page.locator('ion-modal').getByText('5', { exact: true }).click();
    await page.locator('ion-modal').waitFor({ state: 'detached' });
    await expect.poll(title).toBe('John 5');
    await page.keyboard.press('ArrowRight');
    await expect.poll(title).toBe('John 6');
  });

  test('turns one chapter for a stroke of the finger, and leaves the edge to the menu', async () => {
    const { page, title } = await openText('#/tabs/bible/bible-read/1/43/3', { size: 'phone' });
    await expect.poll(title).toBe('John 3');
    // A stroke to the right goes back, from John 3 to John 2.
    await drag(page, { x: 100, y: 400 }, { x: 380, y: 400 });
    await expect.poll(title).toBe('John 2');
    // This stroke has the same direction but begins 10 pixels from the left edge, so it must open
    // the menu and not turn on to John 1.
    await drag(page, { x: 10, y: 400 }, { x: 300, y: 400 });
    await page.locator('ion-menu.show-menu').waitFor();
    // The browser's own gesture would have gone back by now.
    await page.waitForTimeout(500);
    expect(await title()).toBe('John 2');
  });

  test('shows the verse that was tapped, also where the tools appear', async () => {
    const { page, verse } = await openText('#/en/bible/1/19/119/100', { size: 'phone' });
    await verse(100).locator('.selected').waitFor();
    // The verse of the link opens selected, with the tools showing. They have to be gone first, so
    // that the tap near the bottom makes them appear anew over the place that was tapped.
    await page.keyboard.press('Escape');
    await page.locator('.tools').waitFor({ state: 'detached' });
    await page.mouse.click(200, 840);
    const tapped = (await page.locator('.text.selected').boundingBox())!;
    const tools = (await page.locator('.tools').boundingBox())!;
    // The lower edge of the verse may pass the upper edge of the tools by one pixel at most. With
    // the tools at 760, a verse at 700 may be 61 high.
    expect(tapped.y + tapped.height).toBeLessThanOrEqual(tools.y + 1);
  });

  test('takes notes under its verses as quickly as they are typed, and has every word again', async () => {
    const { reader, page, verse } = await openText('#/tabs/bible/bible-read/1/43/3');
    await verse(2).locator('.text').click();
    await page.getByRole('button', { name: 'Annotate' }).click();
    // Typed keys go to whatever has the focus, so typing waits until the field has it.
    await verse(2).locator('.annotation:focus').waitFor();
    // The keys that turn chapters and choose verses are only letters here.
    await page.keyboard.type('By night? Why ');
    // The cursor steps back over the trailing space, so the next words land between "Why" and that
    // space. This gives "Whynot by day " and shows that the arrow moved the cursor and did not
    // turn the chapter.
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
    // The pause leaves time for the last letter to be stored before the app is restarted as
    // killed.
    await page.waitForTimeout(2000);
    await reader.restart({ killed: true, fragment: '#/tabs/bible/bible-read/1/43/3' });
    // After the restart the locators start from reader.page again and not from the page that was
    // taken at the beginning.
    const again = reader.page.locator('[data-verse="2"]');
    await expect.poll(() => again.locator('.annotation').textContent()).toBe('By night? Whynot by day !');

    await again.locator('.text').click();
    await reader.page.getByRole('button', { name: 'Copy', exact: true }).click();
    await reader.page.getByText('Verses copied').waitFor();
    const copied = await reader.page.evaluate(() => navigator.clipboard.readText());
    // The pattern is anchored at both ends, so the clipboard may hold just the heading, the verse
    // and its note in brackets. Either kind of line ending will do.
    expect(copied).toMatch(/^John 3\r?\n2 The same came .* with him\.\r?\n\[By night\? Whynot by day !\]$/);
  });

  test('takes no verses for its own that were pasted into an annotation', async () => {
    const { reader, page, verse } = await openText('#/tabs/bible/bible-read/1/43/3');
    // Of the styles that the browser pastes.
    reader.expectTrouble();
    // A pasted verse 4 would sit inside the note of verse 2, ahead of the real one in the
    // document. Taking the last match, and only a text directly below it, finds the real verse.
    const own = (number: number) => verse(number).last().locator('> .text');
    await own(4).waitFor();
    await page.evaluate(() => {
      // The selection runs from the start of verse 3 to behind the last child of verse 4, so that
      // the browser copies the elements of the verses and not only their words.
      const [from, to] = [3, 4].map((number) => document.querySelector(`[data-verse="${number}"]`)!);
      getSelection()!.setBaseAndExtent(from, 0, to, to.childNodes.length);
    });
    await page.keyboard.press('Control+C');
    await page.keyboard.press('Escape');
    await own(2).click();
    await page.getByRole('button', { name: 'Annotate' }).click();
    await page.locator('.annotation:focus').waitFor();
    await page.keyboard.press('Control+V');
    // The filter waits until the paste has arrived. The click then falls on the pasted words,
    // which must not be selected as if they were a verse.
    await page.locator('.annotation', { hasText: 'Nicodemus saith' }).click();
    expect(await page.locator('.selected').count()).toBe(0);

    await own(4).click();
    await page.getByRole('button', { name: 'Copy', exact: true }).click();
    await page.getByText('Verses copied').waitFor();
    const copied = await page.evaluate(() => navigator.clipboard.readText());
    // One line may follow the heading, so neither the pasted copy nor the note of verse 2 can have
    // slipped in.
    expect(copied).toMatch(/^John 3\r?\n4 Nicodemus saith [^\n]*$/);
  });

  test('colours the very words that were selected', async () => {
    const { page, verse } = await openText('#/tabs/bible/bible-read/1/43/3');
    await verse(16).scrollIntoViewIfNeeded();
    const select = () =>
      verse(16).evaluate((element) => {
        // A selection needs a text node and offsets in it, so the walker goes through the text
        // nodes until one holds the words. In a node that begins "For God so loved" they are found
        // at 8, and the selection runs from 8 to 16.
        const walker = document.createTreeWalker(element.querySelector('.text')!, NodeFilter.SHOW_TEXT);
        for (let node = walker.nextNode(); node; node = walker.nextNode()) {
          const at = node.textContent!.indexOf('so loved');
          if (at >= 0) getSelection()!.setBaseAndExtent(node, at, node, at + 'so loved'.length);
        }
      });
    await select();
    await page.getByRole('button', { name: 'Green' }).click();
    // A list with one entry shows that no neighbouring word was coloured along with these two.
    await expect.poll(() => verse(16).locator('hl-0').allTextContents()).toEqual(['so loved']);

    // In another chapter nothing is selected.
    await select();
    await page.getByRole('button', { name: 'Green' }).waitFor();
    await page.mouse.move(600, 400);
    // Scrolling up brings back the bars, which hold the button for choosing a chapter.
    await page.mouse.wheel(0, -500);
    await page.getByRole('button', { name: 'John 3' }).click();
    await page.locator('ion-modal').getByText('4', { exact: true }).click();
    await verse(54).waitFor();
    await page.getByRole('button', { name: 'Green' }).waitFor({ state: 'detached' });
  });

  test('lets the next click count whatever words are selected, and leaves keys and strokes to them', async () => {
    const { reader, page, verse, title } = await openText('#/tabs/bible/bible-read/1/43/3');
    const tools = page.locator('.tools');
    // A double click selects a word, and the tools come up for it. The single click that follows
    // has to choose verse 5 at once, and not merely clear the word.
    await verse(3).locator('.text').dblclick();
    await tools.waitFor();
    await verse(5).locator('.text').click();
    await verse(5).locator('.selected').waitFor();
    await page.keyboard.press('Escape');

    // From the margin the focus is elsewhere.
    const { x, y } = (await verse(3).locator('.text').boundingBox())!;
    // The mouse goes down 100 pixels left of the text and comes up 100 pixels inside it. Words are
    // selected this way without a click in the text, and Escape must still close the tools.
    await page.mouse.move(x - 100, y + 10);
    await page.mouse.down();
    await page.mouse.move(x + 100, y + 10);
    await page.mouse.up();
    await tools.waitFor();
    await page.keyboard.press('Escape');
    await tools.waitFor({ state: 'detached' });

    await page.locator('page-bible-read h1').dblclick();
    // With a word of the heading selected, the arrow belongs to the selection and the chapter
    // stays. The button further down still turns it.
    await page.keyboard.press('ArrowRight');
    await page.waitForTimeout(300);
    expect(await title()).toBe('John 3');
    await page.getByRole('button', { name: 'Next text' }).click();
    await expect.poll(title).toBe('John 4');

    // Quick ones put verses on the wall.
    await reader.openTab('Presenter');
    await page.getByRole('button', { name: 'Start', exact: true }).first().click();
    await page.getByText('Presenter mode').click();
    await reader.openTab('Bible');
    await verse(3).locator('.text').dblclick();
    await page.waitForTimeout(200);
    // While presenting, a double click must leave no words selected, or the next click would have
    // a selection to deal with first.
    expect(await page.evaluate(() => getSelection()!.toString())).toBe('');
    await verse(5).locator('.text').click();
    // Both conditions have to hold for the same element, so it is verse 5 itself that is
    // presented.
    await verse(5).and(page.locator('.presenting')).waitFor();
  });
});
