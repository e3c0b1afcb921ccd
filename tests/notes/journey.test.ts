import { readFile } from 'node:fs/promises';
import { describe, expect, test } from 'vitest';
import type { Setting } from '../../src/platform/runtime';
import { Reader } from '../stand-ins/reader';

const quotation = (letter: string, keys: string, label: string, text: string) =>
  `<q-${letter} data-link="${keys} - ${text}"><div><qv>${label}</qv><p>${text}</p></div></q-${letter}><br>`;

/** As they are copied from another note. */
const quotations = [
  quotation('m', '1 53-0614 1', '4', 'From a message'),
  quotation('k', '1 1953-0614 1', '4', 'From another one'),
  quotation('s', '1 1', 'en-1', 'From a song'),
  quotation('p', '1 1 en', '1', 'From a poem'),
].join('');

describe.each<Setting>(['web', 'desktop', 'android'])('in the %s setting', (setting) => {
  test('a sermon outline is written, put in order, searched, exported, and found exactly as it was', async () => {
    const reader = await Reader.start(setting);
    const openTab = async (name: string) => {
      // The tabs are below a phone's keyboard.
      await reader.page.evaluate(() => (document.activeElement as HTMLElement).blur());
      await reader.openTab(name);
    };
    const editor = () => reader.page.locator('page-notes-edit .editor');
    const more = async (choice: string) => {
      await reader.page.locator('page-notes-edit').getByRole('button', { name: 'More' }).click();
      await reader.page.locator('ion-popover').getByText(choice, { exact: true }).click();
    };
    const panel = () => reader.page.locator('page-notes-edit read-highlight-panel');

    await reader.getModules('Bible', 'King James Version');

    // Headings and colours
    await openTab('Notes');
    await reader.page.getByRole('button', { name: 'New category' }).click();
    await reader.page.locator('page-notes-category .title-field').fill('Sermons');
    await expect.poll(() => reader.page.title()).toBe('Sermons - Solvane Reader');
    await reader.page.getByRole('button', { name: 'New note' }).click();
    await reader.page.locator('page-notes-edit .title-field:focus').waitFor();
    await reader.page.locator('page-notes-edit .title-field').fill('Bread: <water> & rest');
    await editor().click();
    await reader.page.keyboard.type('Under the tree');
    await reader.page.keyboard.press('Shift+Home');
    await panel().getByText('H', { exact: true }).click();
    await reader.page.keyboard.press('End');
    await reader.page.keyboard.press('Enter');
    await reader.page.keyboard.type('He slept, and an angel touched him');
    await reader.page.keyboard.press('Control+Shift+ArrowLeft');
    await panel().getByRole('button', { name: 'Yellow' }).click();
    await reader.page.keyboard.press('End');
    await reader.page.keyboard.press('Enter');
    await expect.poll(() => editor().locator('hl-1').textContent()).toBe('him');

    // Quotations: some from another note, and one from the open Bible
    await reader.page.evaluate((html) => {
      const clipboardData = new DataTransfer();
      clipboardData.setData('text/html', html);
      const paste = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
      document.querySelector('page-notes-edit .editor')!.dispatchEvent(paste);
    }, quotations);
    await openTab('Bible');
    await reader.page.getByText('John', { exact: true }).click();
    await reader.page.getByRole('button', { name: '3', exact: true }).click();
    await reader.page.locator('page-bible-read [data-verse="16"] .text').click();
    await reader.page.getByRole('button', { name: 'Append to opened note' }).click();
    await reader.page.getByText('Added to note').waitFor();
    // While the reader went down the text, the bars have gone.
    await reader.page.mouse.wheel(0, -200);
    await openTab('Notes');
    const order = () =>
      editor().evaluate((element) =>
        Array.from(element.querySelectorAll('[data-link]'), (one) => one.tagName.toLowerCase()),
      );
    await expect.poll(order).toEqual(['q-m', 'q-k', 'q-s', 'q-p', 'q-b']);

    await more('Quotations');
    await reader.page.getByRole('button', { name: 'Rearrange' }).click();
    const handles = reader.page.locator('notes-quotations-menu ion-reorder');
    const [from, to] = [(await handles.last().boundingBox())!, (await handles.first().boundingBox())!];
    await reader.page.mouse.move(from.x + 10, from.y + 10);
    await reader.page.mouse.down();
    await reader.page.mouse.move(from.x + 10, from.y - 20, { steps: 5 });
    await reader.page.mouse.move(to.x + 10, to.y + 2, { steps: 10 });
    await reader.page.mouse.up();
    await expect.poll(order).toEqual(['q-b', 'q-m', 'q-k', 'q-s', 'q-p']);
    await reader.page.locator('notes-quotations-menu').getByRole('button', { name: 'Close' }).click();

    await more('Search');
    await reader.page.locator('page-notes-edit input[type=search]').fill('from an');
    await expect.poll(() => editor().locator('hl-s').allTextContents()).toEqual(['From an']);
    await reader.page.locator('page-notes-edit read-inline-search').getByRole('button', { name: 'Close' }).click();

    // A restart finds the open note again.
    const written = await editor().innerText();
    await reader.page.waitForTimeout(2000);
    await reader.restart({ killed: setting !== 'web' });
    await openTab('Notes');
    await editor().locator('[data-link]').first().waitFor();
    expect(await editor().innerText()).toBe(written);
    expect(await editor().locator('h1').textContent()).toBe('Under the tree');
    expect(await editor().locator('hl-1').textContent()).toBe('him');
    expect(await reader.page.locator('page-notes-edit .title-field').inputValue()).toBe('Bread: <water> & rest');

    const download = reader.page.waitForEvent('download');
    await more('Export');
    await reader.page.locator('ion-popover').getByText('HTML', { exact: true }).click();
    const file = await download;
    expect(file.suggestedFilename()).toBe('Bread- -water- & rest.html');
    const exported = await readFile(await file.path(), 'utf8');
    expect(exported).toContain('<h1>Under the tree</h1>');
    expect(exported).toContain('<span style="background:#FFFEA8">him</span>');
    expect(exported.match(/<blockquote/g)).toHaveLength(5);

    // The way to a source, and back; the menu holds the focus until it has gone.
    await reader.page.locator('ion-popover').first().waitFor({ state: 'detached' });
    await editor().locator('q-b qs').click();
    await expect.poll(() => reader.page.locator('page-bible-read h1').last().textContent()).toBe('John 3');
    await reader.page.locator('page-bible-read').last().getByRole('button', { name: 'Back' }).click();
    await editor().waitFor();
    if (setting === 'android') return;
    // The caret is where it was.
    await expect.poll(() => editor().evaluate((element) => element === document.activeElement)).toBe(true);
    await reader.page.keyboard.type('And on');
    await expect.poll(() => editor().textContent()).toContain('And on');
  });
});
