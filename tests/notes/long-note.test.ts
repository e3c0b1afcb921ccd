import { expect, test } from 'vitest';
import { Reader } from '../stand-ins/reader';

const editor = ({ page }: Reader) => page.locator('page-notes-edit .editor');
const laidOut = ({ page }: Reader) => page.locator('page-notes-edit .editor.long').waitFor();

/** The line at the top, and how many of its characters are above the screen. */
const place = (reader: Reader) =>
  editor(reader).evaluate((note) => {
    const { top } = note.closest('ion-content')!.getBoundingClientRect();
    const lines = Array.from(note.children);
    const line = lines.findIndex((child) => child.getBoundingClientRect().bottom > top + 1);
    const text = lines[line].firstChild as Text;
    const range = document.createRange();
    let above = 0;
    for (; above < text.length; above++) {
      range.setStart(text, above);
      range.setEnd(text, above + 1);
      if (range.getBoundingClientRect().top > top - 1) break;
    }
    return [line, above];
  });

async function writeLongNote(reader: Reader, words: (line: number) => number): Promise<void> {
  await reader.openTab('Notes');
  await reader.page.getByRole('button', { name: 'Uncategorized' }).click();
  await reader.page.getByRole('button', { name: 'New note' }).click();
  await editor(reader).click();
  const lines = Array.from({ length: 700 }, (_, line) => 'as long as it can be '.repeat(words(line)));
  await reader.page.evaluate((text) => {
    const clipboardData = new DataTransfer();
    clipboardData.setData('text/plain', text);
    const paste = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
    document.querySelector('page-notes-edit .editor')!.dispatchEvent(paste);
  }, lines.join('\n'));
  await laidOut(reader);
}

test('a long note opens where it was left, and stays there', async () => {
  const reader = await Reader.start('web');
  await writeLongNote(reader, (line) => 1 + (line % 9));
  await editor(reader).evaluate((note) => note.children[300].scrollIntoView());
  expect(await place(reader)).toEqual([300, 0]);
  // Left before the place is stored
  await reader.page.waitForTimeout(100);
  await reader.openTab('Highlights');
  await reader.page.waitForTimeout(1000);

  await reader.restart();
  await reader.openTab('Notes');
  await expect.poll(() => place(reader)).toEqual([300, 0]);
  await laidOut(reader);
  expect(await place(reader)).toEqual([300, 0]);
  await reader.page.keyboard.type('And on');
  await expect.poll(() => editor(reader).locator('> :last-child').textContent()).toContain('And on');
});

test('a long note keeps its line when the phone is turned, also while another tab is open', async () => {
  const reader = await Reader.start('web', { size: 'phone' });
  const { page } = reader;
  const upright = { width: 390, height: 844 };
  const sideways = { width: 844, height: 390 };
  const laidOutAnew = async () => {
    await page.locator('page-notes-edit .editor:not(.long)').waitFor();
    await laidOut(reader);
  };
  // A paragraph that is longer than the screen
  await writeLongNote(reader, (line) => (line === 300 ? 90 : 1 + (line % 9)));
  await editor(reader).evaluate(async (note) => {
    (note as HTMLElement).blur();
    note.children[300].scrollIntoView();
    await note.closest('ion-content')!.scrollByPoint(0, 400, 0);
  });
  await page.waitForTimeout(100);
  const [line, above] = await place(reader);
  expect([line, above > 100]).toEqual([300, true]);

  for (const size of [sideways, upright, sideways]) {
    await page.setViewportSize(size);
    await laidOutAnew();
    const [lineNow, aboveNow] = await place(reader);
    // The line of the wider text begins with a few words more.
    expect([lineNow, above - aboveNow >= 0, above - aboveNow < 130]).toEqual([300, true, true]);
  }
  await reader.openTab('Highlights');
  await editor(reader).waitFor({ state: 'hidden' });
  await page.setViewportSize(upright);
  await page.waitForTimeout(300);
  await reader.openTab('Notes');
  await laidOutAnew();
  expect(await place(reader)).toEqual([line, above]);
});
