/*
 * Follows things that happen beside the reading itself: a recording, a change made by another
 * window, and pages opened on top of the text. Each test starts a Reader of its own and works
 * through visible controls, reaching below them only to cut off requests or to alter the database.
 */
import { expect, test } from 'vitest';
import { Reader } from './stand-ins/reader';

test('a recording is heard, saved, heard without a network and deleted again, and goes on where it was', async () => {
  const reader = await Reader.start('android');
  const { page } = reader;
  const controls = page.locator('read-audio-controls');
  const tap = (name: string) => controls.getByRole('button', { name, exact: true }).click();
  // Takes what follows the last colon, so '0:09' gives 9. That is enough as long as the recording
  // stays below a minute.
  const seconds = async () => Number((await controls.locator('.times button').textContent())!.split(':').at(-1));

  await reader.getModules('Poems', 'Sample Poems');
  await page.locator('page-poems .entry').first().click();
  await page.locator('page-poems-translations').getByRole('button', { name: 'To Whoever Opens This' }).click();
  await page.getByRole('button', { name: 'Recording' }).click();
  await tap('Play');
  await expect.poll(seconds).toBeGreaterThan(0);
  await controls.getByRole('slider').fill('9');
  await tap('Download');
  await controls.getByRole('button', { name: 'Delete', exact: true }).waitFor();
  // Playback may have moved on during the download, so the place is at least 9, not exactly 9.
  expect(await seconds()).toBeGreaterThanOrEqual(9);

  // From here on requests for these files fail, so Play depends on the saved copy. After Delete
  // there is neither copy nor network, and the same tap must report a failure.
  await page.route('**/ext/readermobile/**', (route) => route.abort());
  await tap('Play');
  await expect.poll(seconds).toBeGreaterThan(9);
  await tap('Delete');
  await controls.getByRole('button', { name: 'Download', exact: true }).waitFor();
  const left = await seconds();
  await tap('Play');
  await page.getByText('Action failed').waitFor();
  // The failure was provoked, so what it left among the errors is dropped.
  reader.errors.length = 0;
  await page.unroute('**/ext/readermobile/**');

  // Another text has no recording; the way back leads to the place in this one.
  await page.getByRole('button', { name: 'Next text' }).click();
  // The new heading must be there first, or the controls of the former text could still be
  // counted.
  await page.locator('page-poems-read h1', { hasText: 'Kettle' }).waitFor();
  expect(await controls.count()).toBe(0);
  await page.getByRole('button', { name: 'Previous text' }).click();
  await page.getByRole('button', { name: 'Recording' }).click();
  // Nothing has played since the failed attempt, so the place must match exactly.
  expect(await seconds()).toBe(left);
  await tap('Play');
  await expect.poll(seconds).toBeGreaterThan(left);
});

test('verses stay selected when another window deletes the chosen note meanwhile', async () => {
  const reader = await Reader.start('web');
  const { page } = reader;
  await reader.openTab('Bible');
  await page.getByText('John', { exact: true }).click();
  await page.getByRole('button', { name: '3', exact: true }).click();
  await page.locator('page-bible-read [data-verse="16"] .text').click();
  await page.getByRole('button', { name: 'Add to note' }).click();
  await page.getByRole('button', { name: 'Proceed' }).click();
  await page.locator('page-notes-modal-categories').getByText('Uncategorized').click();
  await page.getByPlaceholder('New note title').fill('Lamps');
  await page.keyboard.press('Enter');
  await page.getByText('Append to the note').waitFor();
  // Plays the other window with a database connection of its own. The cursor is never continued,
  // so only the first note is flagged as deleted.
  await page.evaluate(async () => {
    const opening = indexedDB.open('notes');
    await new Promise((opened) => (opening.onsuccess = opened));
    const change = opening.result.transaction('notes', 'readwrite');
    change.objectStore('notes').openCursor().onsuccess = ({ target }) => {
      const cursor = (target as IDBRequest<IDBCursorWithValue>).result;
      cursor?.update({ ...cursor.value, deleted: 1 });
    };
    // No await lies between opening the transaction and this handler, so its completion can't slip
    // by unnoticed.
    await new Promise((done) => (change.oncomplete = done));
    opening.result.close();
  });
  await page.getByText('Append to the note').click();
  await page.getByText('This note has been deleted meanwhile').waitFor();
  await page.locator('page-bible-read .text.selected').waitFor();
});

test('who reads in the dark is not dazzled by what is opened from the text', async () => {
  const reader = await Reader.start('web', { size: 'phone' });
  await reader.restart({ fragment: '#/en/bible/1/43/3/16' });
  const { page } = reader;
  // Reads the colour from the last content of the topmost page in the visible ion-nav, which is
  // the page the user sees.
  const paper = () =>
    page
      .locator('ion-nav:visible > :last-child ion-content')
      .last()
      .evaluate((content) => getComputedStyle(content).getPropertyValue('--paper'));
  await page.getByRole('button', { name: 'More' }).click();
  await page.locator('ion-popover').getByText('Text settings').click();
  await page.getByRole('button', { name: 'Dark' }).click();
  const dark = '#16181a';
  await expect.poll(paper).toBe(dark);
  await page.goBack();
  // goBack closes the popover, which must be gone before the buttons beneath it are used.
  await page.locator('ion-popover').last().waitFor({ state: 'detached' });
  for (const name of ['Parallels', 'Translations']) {
    await page.getByRole('button', { name, exact: true }).click();
    await page.locator(`page-bible-read-${name.toLowerCase()} .entry`).first().waitFor();
    // Read once without polling: by the time the first entry shows, the page must already be dark.
    expect(await paper()).toBe(dark);
    await page.locator(`page-bible-read-${name.toLowerCase()} back-button ion-button`).click();
  }
});
