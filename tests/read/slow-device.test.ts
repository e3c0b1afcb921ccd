/*
 * Checks that nothing is lost or overwritten when the host's answers come late. Each test opens
 * John 3 in the desktop edition, keeps back the WebSocket messages that contain certain words,
 * acts as a quick reader would, and then lets them go. The hold is put on the page as it stands,
 * so it has to come after the app is open and before the action whose question is to wait.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { Reader } from '../stand-ins/reader';

async function openJohn3() {
  const reader = await Reader.start('desktop');
  const { page } = reader;
  await reader.getModules('Bible', 'King James Version');
  await page.getByText('John', { exact: true }).click();
  await page.getByRole('button', { name: '3', exact: true }).click();
  const verse = (number: number) => page.locator(`page-bible-read [data-verse="${number}"]`);
  await verse(36).waitFor();
  return { reader, page, verse, title: () => page.locator('page-bible-read h1').textContent() };
}

/** Lets questions with these words wait on their way to the host, until it is called again. */
async function holdUp(page: Page, words: string): Promise<() => Promise<void>> {
  // The handle stands for a function that lives in the page, together with the questions it holds;
  // it can't be passed to the test itself, so letting go is a second call into the page.
  const letGo = await page.evaluateHandle((words) => {
    const { send } = WebSocket.prototype;
    const held: (() => void)[] = [];
    // This has to be a plain function, since "this" is the socket, and the arrow function inside
    // keeps it for the later sending.
    WebSocket.prototype.send = function (question) {
      if ((question as string).includes(words)) held.push(() => send.call(this, question));
      else send.call(this, question);
    };
    return () => {
      // The former send is put back first, so new questions pass at once; the held ones then leave
      // in the order they were asked.
      WebSocket.prototype.send = send;
      for (const go of held) go();
    };
  }, words);
  return () => letGo.evaluate((go) => go());
}

/** As another window of the app does after an update. */
const tellOfUpdate = (page: Page) =>
  page.evaluate(() => new BroadcastChannel('bible modules').postMessage({ moduleId: [1], type: 'update' }));

test('an update of the open text takes neither a new colour from the reader nor the next text', async () => {
  const { page, verse, title } = await openJohn3();
  const readText = await holdUp(page, 'FROM scriptures');
  await tellOfUpdate(page);
  await verse(2).locator('.text').click();
  await page.getByRole('button', { name: 'Yellow' }).click();
  await verse(2).locator('hl-1').first().waitFor();
  await page.evaluate(() => dispatchEvent(new Event('focus')));
  await page.waitForTimeout(500);
  await readText();
  // A late answer needs time to do its harm: counted at once, the marks would still be there even
  // if the old text were about to replace them.
  await page.waitForTimeout(500);
  expect(await verse(2).locator('hl-1').count()).toBeGreaterThan(0);

  const readMarks = await holdUp(page, 'FROM highlights_bible');
  await page.getByRole('button', { name: 'Next text' }).click();
  await tellOfUpdate(page);
  await page.waitForTimeout(300);
  await readMarks();
  await expect.poll(title).toBe('John 4');
});

test('everything is done that a reader has asked for before his marks were there', async () => {
  const { page, verse, title } = await openJohn3();
  const readMarks = await holdUp(page, 'FROM highlights_bible');
  await page.getByRole('button', { name: 'Next text' }).click();
  // The title has changed while the marks are still held. The verse locator goes by number alone,
  // so from here verse 2 is that of John 4.
  await expect.poll(title).toBe('John 4');
  await verse(2).locator('.text').click();
  await page.getByRole('button', { name: 'Yellow' }).click();
  await page.getByRole('button', { name: 'Bookmark', exact: true }).click();
  await readMarks();
  await verse(2).locator('hl-1').first().waitFor();
  await verse(2).locator('.bookmark').waitFor();
});

test('a note is no longer the opened one when it was closed before it was stored', async () => {
  const { reader, page, verse } = await openJohn3();
  await reader.openTab('Notes');
  await page.getByText('Uncategorized').click();
  await page.getByRole('button', { name: 'New note' }).click();
  const store = await holdUp(page, 'INTO notes');
  await page.locator('page-notes-edit .title-field:focus').pressSequentially('Bread');
  await page.locator('page-notes-edit').getByRole('button', { name: 'Back' }).click();
  // The editor is gone while the statement that stores the note still waits, so the storing ends
  // after the closing.
  await page.locator('page-notes-edit').waitFor({ state: 'detached' });
  await store();
  await page.getByText('Bread').waitFor();
  await reader.openTab('Bible');
  await verse(16).locator('.text').click();
  await page.getByRole('button', { name: 'Append to opened note' }).click();
  await page.getByText('No active note').waitFor();
});
