/*
 * Follows marks and saved texts through the lists that show them, from making them to opening and
 * deleting them. The first test checks the ways there and back and a deletion under a filter, the
 * second what a list says while its texts can't be loaded, the third the rows that are drawn aside
 * to delete them. Each test makes its own entries on the reading screens first, because the lists
 * show nothing else.
 */
import { expect, test } from 'vitest';
import { Reader } from './stand-ins/reader';

test('the lists lead to every mark, and delete no more than they show', async () => {
  const reader = await Reader.start('web');
  const { page } = reader;
  // Going by way of `about:blank` makes the app load anew. Two addresses that differ only after
  // the `#` would otherwise be a move within the same page.
  const open = async (address: string) => {
    await page.goto('about:blank');
    await page.goto(reader.address + address);
    // A splash screen that is no longer shown can't be waited for as visible, so its presence
    // without the class has to do.
    await page.waitForSelector('.splashscreen:not(.is-visible)', { state: 'attached' });
  };
  // Yellow and red give different elements, `hl-1` and `hl-2`, and the helper accepts either.
  const mark = async (element: string, verse: number, colour: string) => {
    await page.locator(`${element} [data-verse="${verse}"] .text`).click();
    await page.getByRole('button', { name: colour }).click();
    await page.locator(`${element} [data-verse="${verse}"] :is(hl-1, hl-2)`).first().waitFor();
  };
  await open('#/tabs/bible/bible-read/1/43/3');
  await mark('page-bible-read', 16, 'Yellow');
  await open('#/tabs/poems/poems-read/1/1/en');
  await mark('page-poems-read', 1, 'Red');

  await open('#/tabs/highlights/highlights-home');
  const list = page.locator('page-highlights');
  // The second tap isn't for the text, and the chapter that the reader had open stays below.
  await list.getByText('John 3:16').dblclick();
  await page.locator('page-bible-read .flash[data-verse="16"]').waitFor();
  expect(await page.locator('.text.selected').count()).toBe(0);
  expect(await page.locator('page-bible-read').count()).toBe(2);
  // Two reading screens lie on top of each other at this point; `last` takes the one that the list
  // has opened.
  await page.locator('page-bible-read').last().getByRole('button', { name: 'Back' }).click();
  await list.getByText('John 3:16').click();
  await page.locator('page-bible-read .flash[data-verse="16"]').waitFor();
  // The device's own Back leads to the same place.
  await page.goBack();
  await list.getByText('John 3:16').waitFor();

  // The day loses what the filter shows; the rest of it stays.
  await list.getByRole('button', { name: 'Highlights listing options' }).click();
  // In a dialog, too, Back leads one step back.
  await page.getByRole('button', { name: 'Sorting' }).click();
  await page.getByRole('radio').first().waitFor();
  await page.goBack();
  await page.getByRole('radio').first().waitFor({ state: 'detached' });
  await page.getByRole('button', { name: 'Filter', exact: true }).click();
  await list.locator('.chip', { hasText: 'Bible' }).click();
  // There are two marks, one in the Bible and one in a poem. The count has to reach 1 before the
  // deletion, or the test could delete without the filter in force.
  await expect.poll(() => list.locator('.entry').count()).toBe(1);
  await list.getByRole('button', { name: /^Delete 20/ }).click();
  await page.locator('ion-alert').getByRole('button', { name: 'Delete' }).click();
  // The poem comes back into view after the deletion, which shows that only the entry under the
  // filter went.
  await list.getByText('To Whoever Opens This').waitFor();
  expect(await list.locator('.entry').count()).toBe(1);
});

test('a list whose texts cannot be reached says so, and is there when they can', async () => {
  const reader = await Reader.start('web', { fragment: '#/tabs/bible/bible-read/1/43/3' });
  const { page } = reader;
  const mark = async (text: string) => {
    await page.locator(`${text} .text`).first().click();
    await page.getByRole('button', { name: 'Yellow' }).click();
    await page.locator(`${text} hl-1`).first().waitFor();
  };
  const open = async (address: string) => {
    await page.goto('about:blank');
    await page.goto(reader.address + address);
  };
  await mark('page-bible-read [data-verse="16"]');
  await open('#/tabs/poems/poems-read/1/1/en');
  await mark('page-poems-read [data-verse="1"]');
  reader.expectTrouble();
  // The route is set on the context and not on the page, and it stays in force when the page goes
  // to another address.
  await page.context().route('**/readeronline/**', (route) => route.abort());
  await open('#/tabs/highlights/highlights-home');
  const list = page.locator('page-highlights');
  const again = list.getByRole('button', { name: 'Try again' });
  await again.waitFor();
  // Marks whose texts can't be loaded are still there, so the list must not claim to be empty.
  expect(await list.getByText('There are no highlights yet').count()).toBe(0);

  // The routes are changed while the reader is offline. Coming back online is then the only thing
  // that can make the list load again, as nobody taps the button here. The poems stay cut off for
  // the next step.
  await reader.offline(true);
  await page.context().unroute('**/readeronline/**');
  await page.context().route('**/readeronline/poems/**', (route) => route.abort());
  await reader.offline(false);
  await list.getByText('John 3:16').waitFor();
  await list.getByRole('button', { name: 'Highlights listing options' }).click();
  await page.getByRole('button', { name: 'Filter', exact: true }).click();
  // With this filter only the mark in the poem would be listed, and its text still can't be
  // reached. The list has to offer another try and not keep showing the verse from before.
  await list.locator('.chip', { hasText: 'Poems' }).click();
  await again.waitFor();
  expect(await list.getByText('John 3:16').count()).toBe(0);
  await page.context().unroute('**/readeronline/poems/**');
  // This time the connection doesn't change, so it is the button that has to load the text.
  await again.click();
  await list.getByText('To Whoever Opens This').waitFor();
});

test('a tap sends back a row that was drawn aside, and does nothing more', async () => {
  const reader = await Reader.start('web', { size: 'phone', fragment: '#/tabs/bible/bible-read/1/43/3' });
  const { page } = reader;
  const add = async (title: string) => {
    await page.locator('page-bible-read h1', { hasText: title }).waitFor();
    await page.getByRole('button', { name: 'More' }).click();
    await page.getByText('Add to reading list').click();
    // The menu must be gone before the next step, as it could otherwise take the tap that is meant
    // for the page.
    await page.locator('ion-popover').waitFor({ state: 'detached' });
  };
  await add('John 3');
  await page.getByRole('button', { name: 'Next text' }).click();
  await add('John 4');
  await reader.openTab('Reading list');
  const rows = page.locator('page-read deletable-row');
  const row = rows.first();
  // A row is drawn aside by scrolling it sideways, so its scroll position tells its state.
  const aside = () => row.evaluate((element) => element.scrollLeft > 0);
  await row.evaluate((element) => element.scrollTo(200, 0));
  await expect.poll(aside).toBe(true);
  // The second half of a double tap isn't for the row that comes up.
  const { x, y } = (await row.locator('.delete').boundingBox())!;
  // The place was measured once, before the first tap. The second tap therefore hits the same
  // spot, where the next row may have moved up by then; of two rows exactly one must be left.
  await page.touchscreen.tap(x + 20, y + 20);
  await page.touchscreen.tap(x + 20, y + 20);
  await expect.poll(() => rows.count()).toBe(1);

  await row.evaluate((element) => element.scrollTo(200, 0));
  await expect.poll(aside).toBe(true);
  // The first tap only moves the row back, and the list must still be visible after it. The same
  // tap on a row in its place opens the text, as the next one does.
  await row.tap({ position: { x: 20, y: 20 } });
  await expect.poll(aside).toBe(false);
  expect(await page.locator('page-read').isVisible()).toBe(true);
  await row.tap({ position: { x: 20, y: 20 } });
  await page.locator('page-bible-read [data-verse="16"]').last().waitFor();
  await page.locator('page-read').waitFor({ state: 'hidden' });
});
