/*
 * Takes backups, restores and a migration through the app's own pages, with a Reader for each
 * device. The helpers feed one another: backup returns a file in the form that restoreFile and
 * setInputFiles take, and marked tells which verses carry a highlight afterwards. Waits for a
 * download or a file chooser start before the click that causes it, or the event could be missed.
 * Where a test must prove that an open page updates itself, it moves by the buttons instead of
 * restarting the reader.
 */
import Sqlite from 'better-sqlite3';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { emptyBackup } from '../src/usercontent/backup/user-data-backup';
import { perKindDatabases } from './stand-ins/older-tables';
import { Reader } from './stand-ins/reader';

/**
 * Without exact, 'Backup' would also match 'Backup for web', and Playwright refuses to click when
 * a locator finds two elements.
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const verse = (page: Page, number: number) => page.locator(`page-bible-read [data-verse="${number}"]`);

async function openAccount(reader: Reader): Promise<void> {
  await reader.restart({ fragment: '#/tabs/settings/settings-home' });
  await reader.page.getByText('My Account & data').click();
  await button(reader.page, 'Backup').waitFor();
}

/** The file as a user would find it in the folder of downloads. */
async function backup({ page }: Reader, name: string) {
  const arriving = page.waitForEvent('download');
  await button(page, name).click();
  const download = await arriving;
  // path() resolves only when the download has finished, so the whole file is read. The empty type
  // leaves the name and the bytes to tell what it is.
  return { name: download.suggestedFilename(), mimeType: '', buffer: readFileSync(await download.path()) };
}

/**
 * The mode is the name of the button that answers the question after the first click: 'Merge' or
 * 'Overwrite'.
 */
async function restore({ page }: Reader, name: string, mode: string): Promise<void> {
  await button(page, name).click();
  await button(page, mode).click();
  await page.getByText('Backup restored').waitFor();
}

async function restoreFile(reader: Reader, name: string, file: Awaited<ReturnType<typeof backup>>, mode: string) {
  const chooser = reader.page.waitForEvent('filechooser');
  // Not awaited yet: its first click is what opens the chooser, and the file has to be handed over
  // while it is still under way.
  const restoring = restore(reader, name, mode);
  await (await chooser).setFiles(file);
  await restoring;
}

async function openJohn3(reader: Reader): Promise<void> {
  await reader.restart({ fragment: '#/tabs/bible/bible-read/1/43/3' });
  await verse(reader.page, 16).waitFor();
}

async function mark({ page }: Reader, number: number, colour: string): Promise<void> {
  await verse(page, number).locator('.text').click();
  await button(page, colour).click();
  // A verse can hold several highlight elements, and waitFor accepts just one, hence first().
  await verse(page, number).locator(colours).first().waitFor();
}

const colours = 'hl-0, hl-1, hl-2, hl-3, hl-4';
/**
 * Gives the verse numbers as strings, in page order and whatever the colour. It doesn't wait for
 * anything, so a test polls it where the page may still be catching up.
 */
const marked = ({ page }: Reader) =>
  page
    .locator('page-bible-read [data-verse]')
    .filter({ has: page.locator(colours) })
    .evaluateAll((verses) => verses.map((verse) => verse.getAttribute('data-verse')));

// The phone starts with 16, the desktop merges that and adds 17, and the web has only 18.
// Overwriting the web with the desktop's backup drops 18; merging it into the phone adds 17 to the
// 16 already there. So all three end with 16 and 17.
test('what was marked on the phone and on the desktop is on all three after a merge and an overwrite', async () => {
  const [phone, desktop, web] = await Promise.all((['android', 'desktop', 'web'] as const).map((s) => Reader.start(s)));
  await phone.getModules('Bible', 'King James Version');
  await openJohn3(phone);
  await mark(phone, 16, 'Yellow');
  await openAccount(phone);
  const ofPhone = await backup(phone, 'Backup');
  expect(ofPhone.name).toBe('user.db');

  // Nothing is installed there yet.
  await openAccount(desktop);
  await restoreFile(desktop, 'Restore', ofPhone, 'Merge');
  // The phone got its text through getModules; here this step fetches it, so that John 3 can be
  // opened.
  await button(desktop.page, 'Check and download').click();
  await desktop.page.getByText('Check finished').waitFor();
  await openJohn3(desktop);
  expect(await marked(desktop)).toEqual(['16']);
  await mark(desktop, 17, 'Green');
  await openAccount(desktop);
  const ofDesktop = await backup(desktop, 'Backup');
  await desktop.page.getByText('Backup saved').waitFor();
  expect(ofDesktop.name).toMatch(/^\d{8}-\d{6}-backup\.svrm\.db$/);
  const forWeb = await backup(desktop, 'Backup for web');

  await openJohn3(web);
  await mark(web, 18, 'Red');
  await openAccount(web);
  // Here the file is put into the input before Restore is clicked, so no chooser has to be awaited
  // as in restoreFile.
  await web.page.locator('input[type=file]').setInputFiles(forWeb);
  await restore(web, 'Restore', 'Overwrite');
  await restoreFile(phone, 'Restore', ofDesktop, 'Merge');
  for (const reader of [phone, desktop, web]) {
    await openJohn3(reader);
    await expect.poll(() => marked(reader)).toEqual(['16', '17']);
  }
});

test('a file that is no backup is refused in one line; after a restore the open text shows what there is', async () => {
  const reader = await Reader.start('web');
  await openJohn3(reader);
  await mark(reader, 16, 'Yellow');
  await openAccount(reader);
  const { page } = reader;
  const notice = (text: string) => page.locator('ion-toast').filter({ hasText: text }).waitFor();
  await button(page, 'Restore').click();
  await notice('No file selected');
  // In turn: no JSON at all, JSON that lacks most of a backup, and a full backup with one part
  // more than the app knows, which points to a newer version.
  const cases = [
    ['<html>', 'Wrong format file selected'],
    ['{"bookmarks":{"bible":[]}}', 'Wrong format file selected'],
    [JSON.stringify({ ...emptyBackup(), prayers: [] }), 'newer version of the app'],
  ];
  for (const [text, line] of cases) {
    const file = { name: 'backup.json', mimeType: 'application/json', buffer: Buffer.from(text) };
    await page.locator('input[type=file]').setInputFiles(file);
    // A double tap asks once.
    await button(page, 'Restore').dblclick();
    // If the double tap had opened two questions, this would find two Overwrite buttons and fail.
    await button(page, 'Overwrite').click();
    await notice(line);
    // The first two cases expect the same line, so a notice left over from one would pass for the
    // next.
    await page.locator('ion-toast').waitFor({ state: 'detached' });
  }

  // The text is still open behind the settings.
  const file = {
    name: 'backup.json',
    mimeType: 'application/json',
    buffer: Buffer.from(JSON.stringify(emptyBackup())),
  };
  await page.locator('input[type=file]').setInputFiles(file);
  await restore(reader, 'Restore', 'Merge');
  await button(page, 'Bible').click();
  // Merging an empty backup takes nothing away.
  expect(await marked(reader)).toEqual(['16']);
  // Goes back by the buttons, since openAccount restarts the reader and the text would no longer
  // be the one left open.
  await button(page, 'Settings').click();
  await page.locator('page-settings').getByText('My Account & data').click();
  await page.locator('input[type=file]').setInputFiles(file);
  await restore(reader, 'Restore', 'Overwrite');
  await button(page, 'Bible').click();
  // Overwriting with an empty backup clears the mark, and the open text has to show it without a
  // restart.
  await expect.poll(() => marked(reader)).toEqual([]);
});

test('a backup that the share sheet refuses can be had all the same, and a cancelled save dialog saves nothing', async () => {
  const [phone, desktop] = await Promise.all((['android', 'desktop'] as const).map((setting) => Reader.start(setting)));
  // An init script runs before the page's own scripts, but only from the next load on, hence the
  // reload below. The page is told that it can share, then the sharing fails, so the file has to
  // arrive as a download.
  await phone.page.addInitScript(() => {
    const share = () => Promise.reject(new DOMException('Not this kind of file', 'NotAllowedError'));
    Object.assign(navigator, { canShare: () => true, share });
  });
  await phone.page.reload();
  await phone.openTab('Settings');
  await phone.page.getByText('My Account & data').click();
  // An SQLite database file begins with these six letters.
  expect((await backup(phone, 'Backup')).buffer.subarray(0, 6).toString()).toBe('SQLite');

  await openAccount(desktop);
  const { page } = desktop;
  // Replaced only after openAccount, because this change lasts no longer than the loaded page.
  // AbortError is what the real picker rejects with when the user cancels.
  await page.evaluate(() => {
    const showSaveFilePicker = () => Promise.reject(new DOMException('Cancelled', 'AbortError'));
    Object.assign(window, { showSaveFilePicker });
  });
  let saved = false;
  page.on('download', () => (saved = true));
  await button(page, 'Backup').click();
  // There is no event for a download that doesn't come, so the test allows it a second to turn up.
  await page.waitForTimeout(1000);
  expect(await page.locator('ion-toast, ion-loading').count()).toBe(0);
  expect(saved).toBe(false);
});

test('what an older version kept in files of its own moves in with one tap', async () => {
  const reader = await Reader.start('desktop');
  for (const [name, statements] of Object.entries(perKindDatabases)) {
    const db = new Sqlite(join(reader['folder'], 'data', `${name}.db`));
    // better-sqlite3 enforces foreign keys by default; with that off, rows may refer to others
    // that this database doesn't hold.
    db.pragma('foreign_keys = OFF');
    db.exec(statements.join(';'));
    db.close();
  }
  await openAccount(reader);
  const migrate = button(reader.page, 'Migrate content from the old structure');
  await migrate.click();
  await reader.page.getByText('Migration finished').waitFor();
  // Once the content has moved, the offer to migrate must disappear.
  await migrate.waitFor({ state: 'detached' });
  await button(reader.page, 'Check and download').click();
  await reader.page.getByText('Check finished').waitFor();
  await openJohn3(reader);
  await expect.poll(() => marked(reader)).toEqual(['16']);
});

test('nothing in a backup is run, wherever it is shown', async () => {
  // Would set a flag on the window in two ways if it were inserted as live markup: by the failing
  // image and by the script.
  const attack = '<img src="x" onerror="window.attacked = true"><script>window.attacked = true</script>';
  const times = { timestamp: Date.now() / 1000, deleted: 0 };
  const john = { moduleId: 1, bookNumber: 43, chapterNumber: 3 };
  const backup = emptyBackup();
  // The same markup goes into the highlight, the annotation, the category title and the title,
  // text and HTML of the note, so that the lists and the text below all meet it.
  backup.highlights.bible.push({ ...john, verseNumber: 16, text: `<hl-1>For${attack}</hl-1>`, indexes: [1], ...times });
  backup.annotations.bible.push({ ...john, verseNumber: 17, text: `Mine${attack}`, ...times });
  backup.notes.categories.push({ id: 1, title: `Psalms${attack}`, deleted: 0 });
  const texts = { title: `Hostile${attack}`, text: attack, html: `<p>Text${attack}</p>` };
  backup.notes.notes.push({ id: '1-1', category: 1, ...texts, scroll: 0, ...times });

  const reader = await Reader.start('web');
  await openAccount(reader);
  const { page } = reader;
  const file = { name: 'backup.json', mimeType: 'application/json', buffer: Buffer.from(JSON.stringify(backup)) };
  await page.locator('input[type=file]').setInputFiles(file);
  await restore(reader, 'Restore', 'Merge');
  for (const section of ['Home', 'Notes', 'Highlights', 'Annotations']) {
    await reader.openTab(section);
    // Leaves time for the list to be drawn and for an image in it to fail.
    await page.waitForTimeout(700);
  }
  await openJohn3(reader);
  // The harmless part of the content must still arrive: the highlight on 16 here, the words of the
  // annotation on 17 next.
  await expect.poll(() => marked(reader)).toEqual(['16']);
  await verse(reader.page, 17).getByText('Mine').waitFor();
  expect(await reader.page.evaluate(() => 'attacked' in window)).toBe(false);
  expect(await reader.page.locator('[onerror]').count()).toBe(0);
  // The browser tells of what the cleaner looks through, too.
  for (const error of reader.errors.splice(0)) expect(error).toContain('Content Security Policy');
});

test('the web edition says what the browser may delete, and when it refuses to keep it for good', async () => {
  const reader = await Reader.start('web');
  await openAccount(reader);
  const { page } = reader;
  await page.getByText('enough free disk space').waitFor();
  await button(page, 'Enable').click();
  await page.getByRole('status').getByText('The browser has not allowed it').waitFor();
  // As in Safari, where free space protects nothing.
  await button(page, 'Back').click();
  // An own property hides the getter that navigator inherits. It would be lost on a reload, so the
  // page is left and opened again by its buttons.
  await page.evaluate(() => Object.defineProperty(navigator, 'vendor', { value: 'Apple Computer, Inc.' }));
  await page.locator('page-settings').getByText('My Account & data').click();
  await page.getByText("when you don't visit it for a few weeks").waitFor();
  // Checked after the other explanation has appeared; before that, a count of 0 could just mean
  // that the page wasn't drawn yet.
  expect(await page.getByText('enough free disk space').count()).toBe(0);
});
