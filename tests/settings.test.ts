/*
 * Checks the settings pages, and that what is chosen there works elsewhere in the app. Most tests
 * go in through one helper that restarts the app at the start of the settings and opens an area,
 * so the page has to be taken from the reader after that call. Failures are brought about from
 * outside, by a blocked request or a folder in the way of a file. Results are read where they
 * count: in the menus, the clipboard, a note, or the file the library writes.
 */
import { mkdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { Reader } from './stand-ins/reader';

test('a setting that cannot be had or kept says so, and the app stays usable', async () => {
  const reader = await Reader.start('android');
  const { page } = reader;
  const address = page.url().replace(/#.*/, '');
  const language = page.locator('setting-choice.language');
  const notice = page.locator('ion-toast');
  const chooseGerman = async () => {
    await language.click();
    await page.getByRole('radio', { name: 'DE Deutsch' }).click();
    await page.getByRole('button', { name: 'OK', exact: true }).click();
    // While the dialog fades it still covers the page, so the next step waits until it is gone.
    await page.locator('ion-alert').waitFor({ state: 'detached' });
  };

  await page.route('**/de.json', (route) => route.abort());
  // Going to an address that differs only behind "#" would not load the app anew; the blank page
  // in between forces a real start, with the German texts already blocked.
  await page.goto('about:blank');
  await page.goto(`${address}#/de`);
  await reader.openTab('Settings');
  await page.getByText('General').click();
  await language.filter({ hasText: 'EN English' }).waitFor();
  await chooseGerman();
  await notice.filter({ hasText: 'Action failed' }).waitFor();
  // The choice has to fall back to the language still in use, not show the one that failed.
  await language.filter({ hasText: 'EN English' }).waitFor();
  await page.unroute('**/de.json');
  // The same choice now succeeds without a restart, so the failed attempt must not be remembered
  // as an answer.
  await chooseGerman();
  await page.getByText('Sprachen', { exact: true }).waitFor();
  await notice.waitFor({ state: 'detached' });

  // The host can't write the stored values beside the old ones.
  mkdirSync(join(reader['folder'], 'data/.host/values.json.new'));
  await page.locator('ion-toggle', { hasText: 'Animationen' }).click();
  // The restart can't go on while a value is unsaved: the notice has to appear, and no splash
  // screen may be left over the page.
  await page.getByRole('button', { name: 'App neu starten' }).click();
  await notice.filter({ hasText: 'Aktion fehlgeschlagen' }).waitFor();
  expect(await page.locator('.splashscreen.is-visible').count()).toBe(0);
  // The failed write has to be among the errors; taking them out also empties the list.
  expect(reader.errors.splice(0)).not.toEqual([]);
});

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

/**
 * Each call restarts the app, so what was set before has to be stored by then, and locators made
 * from the former page no longer serve.
 */
async function openSettings(reader: Reader, area: string): Promise<void> {
  await reader.restart({ fragment: '#/tabs/settings/settings-home' });
  await reader.page.getByText(area, { exact: true }).click();
}

test('a section that is switched off leaves the menus, and comes back to the left one alone', async () => {
  const reader = await Reader.start('android');
  await openSettings(reader, 'Content');
  // These are functions because the page changes with each opening of the settings; they look it
  // up when called.
  const message = () => reader.page.locator('page-settings-content ion-checkbox', { hasText: 'Message' });
  const inTabBar = () => reader.page.locator('tab-bar').getByRole('button', { name: 'Message' });
  const inMenu = () => reader.page.locator('left-menu').getByRole('button', { name: 'Message' });
  await inTabBar().waitFor();
  await message().click();
  await inTabBar().waitFor({ state: 'hidden' });
  await openSettings(reader, 'Content');
  // Looked at once more after a restart, since the first time shows just that the open page has
  // followed the change.
  await inTabBar().waitFor({ state: 'hidden' });
  await message().click();
  await reader.page.locator('back-button').click();
  await reader.page.locator('page-settings').getByRole('button', { name: 'Back' }).click();
  await reader.page.locator('menu-button:visible').first().click();
  await inMenu().waitFor();
  // isVisible doesn't wait, so the menu entry has to be there first; otherwise the tab bar might
  // simply not have caught up yet.
  expect(await inTabBar().isVisible()).toBe(false);
});

test('recordings are saved and deleted, a whole module or one by one', async () => {
  const reader = await Reader.start('android');
  await reader.getModules('Message', 'Beispielpredigten');
  await openSettings(reader, 'Downloads');
  const { page } = reader;
  await page.locator('page-settings-downloads').getByText('Message').click();
  await button(page, 'Download DE Beispielpredigten').click();
  // The button goes away when the whole module is saved, so its absence marks the end of the
  // download.
  await button(page, 'Download DE Beispielpredigten').waitFor({ state: 'detached' });
  await page.locator('media-list').getByText('Beispielpredigten').click();
  const entries = page.locator('page-settings-downloads-entries');
  await entries.getByLabel(/^Delete 55-/).click();
  // A deleted recording offers its download again, which shows that the entry has changed and not
  // just lost its button.
  await entries.getByLabel(/^Download 55-/).waitFor();
  await entries.getByText(/^51-/).click();
  // The recording's own page has nothing to show any more and closes.
  await page
    .locator('page-settings-downloads-translations')
    .getByLabel(/^Delete/)
    .click();
  await entries.getByLabel(/^Download 51-/).waitFor();
  expect(await page.locator('page-settings-downloads-translations').count()).toBe(0);
});

test('a request for help reaches the library, and says what is wrong with it before', async () => {
  const kept = '.data/library/help.jsonl';
  // The file is read as one JSON value below, which works only with a single line in it, so
  // requests from earlier runs have to go first.
  rmSync(kept, { force: true });
  const reader = await Reader.start('web');
  await openSettings(reader, 'Help & Support');
  const { page } = reader;
  const notice = (text: string) => page.locator('ion-toast').filter({ hasText: text }).waitFor();
  const field = (name: string) => page.getByLabel(name, { exact: true });
  // Refused for its domain without a dot; the message is still empty too, but the address is
  // complained of first.
  await field('Your email address').fill('ruth@example');
  await button(page, 'Send').click();
  await notice('Email address seems to be invalid');
  await field('Your email address').fill('ruth@example.org');
  await button(page, 'Send').click();
  await notice('Please add some text');
  // The "&" and the line break would show any damage done on the way to the library.
  await field('Your message').fill('Where is my file & how do I\nopen it?');
  await button(page, 'Send').click();
  await notice('Thank you!');
  expect(await field('Your message').inputValue()).toBe('');
  // The reader typed just the address and the message; platform, version and language are added by
  // the app. Further fields in the file don't disturb the comparison.
  expect(JSON.parse(readFileSync(kept, 'utf8'))).toMatchObject({
    email: 'ruth@example.org',
    message: 'Where is my file & how do I\nopen it?',
    platform: 'web',
    version: '0.39.0',
    language: 'en',
  });
  rmSync(kept);
});

test('a copied verse and one in a note have their references where each of them is to have it', async () => {
  const reader = await Reader.start('web');
  await openSettings(reader, 'General');
  const { page } = reader;
  const style = page.locator('page-settings-general-referencestyle');
  // Changes are made for notes alone. Copying keeps its own style, and the two results below
  // differ for that reason.
  await page.locator('page-settings-general').getByText('Add to note').click();
  await style.locator('setting-choice').first().click();
  await page.getByRole('radio', { name: 'With reference after quotation' }).click();
  await button(page, 'OK').click();
  await style.getByText('Translation name').click();

  await reader.openTab('Bible');
  await page.getByText('John', { exact: true }).click();
  await button(page, '3').click();
  const verse = page.locator('page-bible-read [data-verse="35"] .text');
  await verse.click();
  await button(page, 'Copy').click();
  // A copied verse has its reference in front and ends with its own last word. The "s" lets the
  // dot run across line breaks.
  await expect.poll(() => page.evaluate(() => navigator.clipboard.readText())).toMatch(/^John 3\s.*hand\.$/s);
  await verse.click();
  await button(page, 'Add to note').click();
  await page.getByText('Add reference').click();
  await button(page, 'Proceed').click();
  await page.locator('page-notes-modal-categories').getByText('Uncategorized').click();
  await page.getByPlaceholder('New note title').fill('Hands');
  // Filling the field has given it the focus, so the key reaches it.
  await page.keyboard.press('Enter');
  await page.getByText('Append to the note').click();
  await reader.openTab('Notes');
  await page.locator('page-notes').getByText('All notes').click();
  await page.locator('page-notes-category').getByText('Hands').click();
  // In the note the order is turned round: the verse comes first, then the reference, and last the
  // name of the translation that was switched on.
  await expect
    .poll(() => page.locator('page-notes-edit q-b').innerText())
    .toMatch(/hand\.\s+John 3\s+King James Version\s*$/);
});
