import { expect, test } from 'vitest';
import { Reader } from '../stand-ins/reader';

test('a long note opens where it was left, and stays there', async () => {
  const reader = await Reader.start('web');
  const editor = () => reader.page.locator('page-notes-edit .editor');
  /** The first line below the bar. */
  const line = () =>
    editor().evaluate((note) => {
      const { top } = note.closest('ion-content')!.getBoundingClientRect();
      return Array.from(note.children).findIndex((child) => child.getBoundingClientRect().bottom > top + 1);
    });

  await reader.openTab('Notes');
  await reader.page.getByRole('button', { name: 'Uncategorized' }).click();
  await reader.page.getByRole('button', { name: 'New note' }).click();
  await editor().click();
  await reader.page.evaluate(() => {
    const clipboardData = new DataTransfer();
    const lines = Array.from({ length: 700 }, (_, number) => 'as long as it can be '.repeat(1 + (number % 9)));
    clipboardData.setData('text/plain', lines.join('\n'));
    const paste = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
    document.querySelector('page-notes-edit .editor')!.dispatchEvent(paste);
  });
  const laidOut = () => reader.page.locator('page-notes-edit .editor.long').waitFor();
  await laidOut();
  await editor().evaluate((note) => note.children[300].scrollIntoView());
  expect(await line()).toBe(300);
  // Until the place is stored
  await reader.page.waitForTimeout(1000);

  await reader.restart();
  await reader.openTab('Notes');
  await expect.poll(line).toBe(300);
  await laidOut();
  expect(await line()).toBe(300);
  await reader.page.keyboard.type('And on');
  await expect.poll(() => editor().locator('> :last-child').textContent()).toContain('And on');
});
