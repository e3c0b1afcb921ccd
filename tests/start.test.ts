/*
 * Runs the whole app in a browser and checks how it starts, comes back and finds its way between
 * screens. A Reader starts the library, the host where the setting has one, and the page; it ends
 * them after the test and then fails if the page has reported an error that the test did not take
 * out. Tests with `ownScreens` use simple screens that note when they are entered and left; the
 * others use the real ones. Most steps wait for something visible; fixed pauses stand where
 * something must be stored first, or where nothing more may happen.
 */
import { once } from 'node:events';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import { join } from 'node:path';
import Sqlite from 'better-sqlite3';
import type { Locator } from 'playwright-core';
import { describe, expect, onTestFinished, test, vi } from 'vitest';
import type { Setting } from '../src/platform/runtime';
import { Reader } from './stand-ins/reader';
import { temporaryFolder } from './stand-ins/temporary-folder';

const folder = temporaryFolder();

/**
 * The list lives in the window, so a restart begins a new one. The page is looked up at each call
 * because a restart also replaces it.
 */
const entered = (reader: Reader) => reader.page.evaluate(() => (window as unknown as { entered: string[] }).entered);

// In the web setting the browser itself keeps the state; in the others a host process does, which
// can be killed.
describe.each<Setting>(['web', 'desktop', 'android'])('in the %s setting', (setting) => {
  test('the screens that were open are open again after a restart, also after a kill', async () => {
    const reader = await Reader.start(setting, { ownScreens: true });
    const address = () => reader.page.evaluate(() => location.hash);

    await reader.openTab('Bible');
    await reader.page.getByText('Open a text').click();
    await reader.page.getByText('Next chapter').click();
    await reader.page.getByText('Next chapter').click();
    await expect.poll(address).toBe('#/tabs/bible/bible-read/1/43/3');
    // Going to the next chapter opens no new screen: after two steps there is still only one text
    // entered.
    await expect.poll(() => entered(reader)).toEqual(['shelf entered', 'text 1 entered', 'shelf left']);

    await reader.openTab('Notes');
    await expect.poll(address).toBe('#/tabs/notes/notes-home');
    // The screen tells its present chapter when it is left, not the one it was opened with.
    await expect.poll(() => entered(reader)).toContain('text 3 left');
    // The host confirms what it has stored.
    await reader.page.waitForTimeout(300);

    // The second round starts from what the first one restored, so coming back must not damage
    // what is stored.
    for (const killed of [false, true]) {
      await reader.restart({ killed });
      await reader.openTab('Bible');
      await reader.page.getByText('Chapter 3').waitFor();
      // Only the top screen is entered. The shelf below it is there again, but hears nothing until
      // it shows.
      await expect.poll(() => entered(reader)).toEqual(['text 3 entered']);
    }
    // Closing the text must reveal the shelf, which shows that the whole stack came back and not
    // just its top.
    await reader.page.getByText('Close', { exact: true }).click();
    await reader.page.getByText('Open a text').waitFor();
    await expect.poll(address).toBe('#/tabs/bible/bible-home');
  });
});

test('screens that another program keeps from being read come back below what was opened meanwhile', async () => {
  const reader = await Reader.start('desktop', { ownScreens: true });
  // Covered screens stay in the document, so only visible texts count. The whole text must match:
  // Chapter 1 is not Chapter 10.
  const shown = (text: string) => reader.page.locator(`ion-nav :text-is("${text}"):visible`);
  await reader.openTab('Bible');
  await shown('Open a text').click();
  await shown('Next chapter').click();
  await shown('Chapter 2').waitFor();
  // Chapter 2 must be stored before the file is locked.
  await reader.page.waitForTimeout(300);
  const file = new Sqlite(join(reader.data, 'state.db'));
  // The lock is held from before the restart until the file is closed, so the new host finds a
  // state that it cannot read.
  file.exec('PRAGMA locking_mode = EXCLUSIVE; BEGIN EXCLUSIVE');
  await reader.restart();
  await reader.openTab('Bible');
  await shown('Open a text').click();
  await shown('Chapter 1').waitFor();
  // Closing the connection ends its transaction and gives the file free.
  file.close();
  // Two texts now: the earlier one with chapter 2 and the one opened meanwhile with chapter 1,
  // which must stay on top.
  await expect.poll(() => reader.page.locator('test-text').count()).toBe(2);
  await shown('Chapter 1').waitFor();
  await reader.page.waitForTimeout(300);

  // A kill leaves no time for storing at the end, so the joined stack must have been stored
  // before.
  await reader.restart({ killed: true });
  await reader.openTab('Bible');
  await shown('Chapter 1').waitFor();
  await shown('Close').click();
  await shown('Chapter 2').waitFor();
});

test('a reload comes back to the tab that was open', async () => {
  const { page } = await Reader.start('web', { ownScreens: true });
  await page.locator('left-menu').getByRole('button', { name: 'Notes' }).click();
  await page.waitForURL(/#\/tabs\/notes\/notes-home/);
  await page.reload();
  // `aria-current` marks the open section in the menu.
  await page.locator('left-menu [aria-current]', { hasText: 'Notes' }).waitFor();
});

test('a screen hears that it is left, also by whoever goes elsewhere while another one opens over it', async () => {
  const reader = await Reader.start('web', { ownScreens: true });
  await reader.openTab('Bible');
  await reader.page.getByText('Open a text').waitFor();
  await reader.page
    .locator('left-menu')
    .getByRole('button', { name: 'Notes' })
    .evaluate(async (notes: HTMLElement) => {
      // Both clicks happen inside the page, because a click sent from the test could arrive after
      // the text has finished opening. The loop gives way to the app until the text is in the
      // document, and then goes to Notes at once.
      document.querySelector<HTMLElement>('.open')!.click();
      while (!document.querySelector('test-text')) await new Promise((next) => setTimeout(next));
      notes.click();
    });
  // The shelf is left exactly once, and the text that never came to the front is not entered.
  await expect.poll(() => entered(reader)).toEqual(['shelf entered', 'shelf left']);
});

test('a screen that fails to open leaves the others usable', async () => {
  const reader = await Reader.start('web', { ownScreens: true });
  await reader.page.locator('left-menu').getByRole('button', { name: 'Bible' }).click();
  const fails = reader.page.getByText('Open a screen that fails');
  await fails.click();
  await reader.page.getByText('Action failed').waitFor();
  // Two more failures in quick succession must not pile up their messages.
  await fails.click({ clickCount: 2 });
  await reader.page.waitForTimeout(600);
  // The message may already be gone, so none is as good as one.
  expect(await reader.page.locator('ion-toast:not(.overlay-hidden)').count()).toBeLessThan(2);
  // From here on, opening and going back must work as if nothing had failed.
  await reader.page.getByText('Open a text').click();
  await reader.page.getByText('Another screen').click();
  await reader.page.getByText('Chapter 100').waitFor();
  await reader.page.goBack();
  // Without `exact` this would also match Chapter 100.
  await reader.page.getByText('Chapter 1', { exact: true }).waitFor();
  // Taking the errors out keeps the end of the test from failing on them, and shows that the
  // intended one was reported.
  expect(reader.errors.splice(0).join()).toContain('fails on purpose');
});

test('a section whose code cannot be had says so, and opens when it can', async () => {
  const reader = await Reader.start('web');
  const settings = reader.page.locator('left-menu').getByRole('button', { name: 'Settings' });
  // The app itself is loaded by now; only the code of Settings still has to be fetched.
  await reader.offline(true);
  await settings.click();
  await reader.page.locator('ion-toast', { hasText: 'No internet connection' }).waitFor();
  // The menu must not mark a section that did not open.
  await reader.page.locator('left-menu [aria-current]', { hasText: 'Home' }).waitFor();
  await reader.offline(false);
  // The failed attempt must not be remembered: the same click now has to fetch the code again.
  await settings.click();
  await reader.page.getByText('General').waitFor();
  expect(reader.errors.splice(0).join()).toContain('module');
});

test('a section whose code is slow holds up no other, and nobody is called back to what he has left', async () => {
  const { page } = await Reader.start('web');
  // The promise runs its function at once, so `arrive` has its real value before the first request
  // is held.
  let arrive = () => {};
  const late = new Promise<void>((resolve) => (arrive = resolve));
  // Set up after the start, so it holds only scripts that are asked for later, such as those of a
  // section.
  await page.route('**/*.js', async (route) => {
    await late;
    await route.continue();
  });
  const menu = (name: string) => page.locator('left-menu').getByRole('button', { name, exact: true });
  await menu('Songs').click();
  // The click has taken effect, and the section is waiting for its code.
  await page.locator('loading-state:visible').waitFor();
  await menu('Home').click();
  await page.locator('page-home').waitFor();
  arrive();
  // Time for the late section to come to the front, which it must not do.
  await page.waitForTimeout(500);
  expect(await menu('Home').getAttribute('aria-current')).toBe('page');
  // Once the code is there, the section opens as usual.
  await menu('Songs').click();
  await page.locator('page-songs').waitFor();
});

test("the device's Back closes what lies on top, goes from a section home, and only then leaves", async () => {
  // Opens straight at a text, so no earlier screen lies behind it in the browser's history.
  const { page } = await Reader.start('web', { size: 'phone', fragment: '#/tabs/bible/bible-read/1/43/3' });
  const verse = page.locator('[data-verse="3"] .text');
  await verse.click();
  await page.getByRole('button', { name: 'More' }).click();
  // Now the search is open while the verse is still selected: two things for Back to close.
  await page.locator('ion-popover').getByText('Search').click();
  await page.locator('ion-popover').waitFor({ state: 'detached' });
  // The first Back takes away the selection, the second one the search.
  await page.goBack();
  await page.locator('.text.selected').waitFor({ state: 'detached' });
  await page.goBack();
  await page.locator('read-inline-search').waitFor({ state: 'detached' });
  await page
    .locator('ion-menu')
    .first()
    .evaluate((menu: HTMLIonMenuElement) => void menu.open());
  await page.locator('ion-menu.show-menu').waitFor();
  await page.goBack();
  await page.locator('ion-menu.show-menu').waitFor({ state: 'detached' });
  // After three times Back the text is still open.
  await verse.waitFor();
  // Nothing lies on top any more, so Back goes to the section's own first screen, although it was
  // never visited.
  await page.goBack();
  await page.locator('page-bible').waitFor();
  await verse.waitFor({ state: 'detached' });
  // From there it goes to the home screen.
  await page.goBack();
  await page.locator('page-home').waitFor();
});

test('three quick Backs lead three screens back', async () => {
  const reader = await Reader.start('web');
  const { page } = reader;
  await reader.openTab('Notes');
  await page.getByRole('button', { name: 'New category' }).click();
  await page.locator('page-notes-category').getByRole('button', { name: 'New note' }).click();
  await page.locator('page-notes-edit .editor').click();
  // The steps are made inside the page, 60 ms apart, because `goBack` would wait for each one to
  // finish.
  await page.evaluate(async () => {
    for (let i = 0; i < 3; i++) {
      history.back();
      await new Promise((resolve) => setTimeout(resolve, 60));
    }
  });
  // From the note by way of its category and the list of notes to the home screen.
  await page.locator('page-home').waitFor();
});

test('Back leaves from the first screen, also after an address was typed into the open page', async () => {
  const { page, address } = await Reader.start('web');
  await page.keyboard.press('Tab');
  // Only the fragment differs, so the browser does not load the page anew and the running app has
  // to follow the address.
  await page.goto(`${address}#/tabs/notes/notes-home`);
  await page.locator('page-notes').waitFor();
  await page.goBack();
  await page.locator('page-home').waitFor();
  await page.goBack();
  // A new page begins at about:blank, so arriving there means that the app has been left.
  await page.waitForURL('about:blank');
});

test('whoever answers in the place of a killed host gets no script into the app, nor into its next run', async () => {
  const reader = await Reader.start('desktop');
  const openSettings = () => reader.openTab('Settings');
  // Read before the kill, so that the other server can take the very same port.
  const { port } = new URL(reader.page.url());
  await reader.killHost();
  const asked: string[] = [];
  // Answers every request with a script that would leave a mark in the window, and lets the
  // browser keep it for a year.
  const stranger = createServer(({ url }, response) => {
    asked.push(url!);
    response.setHeader('Content-Type', 'text/javascript').setHeader('Cache-Control', 'max-age=31536000, immutable');
    response.end('window.foreign = true; export {}');
  });
  await once(stranger.listen(Number(port), '127.0.0.1'), 'listening');
  // The code of Settings has not been loaded yet, so opening it sends a request to that port.
  await openSettings();
  await reader.page.locator('ion-toast', { hasText: 'Action failed' }).waitFor();
  // Shows that the script was asked for and delivered; otherwise the missing mark would prove
  // nothing.
  expect(asked.join()).toContain('/program/');
  expect(await reader.page.evaluate(() => 'foreign' in window)).toBe(false);
  // Connections that are kept open would hold up the closing of the server.
  stranger.closeAllConnections();
  stranger.close();
  // The browser's own message about a script whose content does not match the expected digest.
  expect(reader.errors.splice(0).join()).toContain('digest');

  // The host can have ended before it kept the language.
  await reader.restart({ fragment: '#/en' });
  // The real Settings must open now, whatever the browser has kept from the other server.
  await openSettings();
  await reader.page.getByText('General').waitFor();
});

test.each(['desktop', 'phone'] as const)('a double tap on a %s opens or closes one thing', async (size) => {
  const reader = await Reader.start('web', { size });
  const { page } = reader;
  const doubleTap = async (place: Locator) => {
    // Measured once, so the second tap lands on the same spot even when something else has
    // appeared there.
    const { x, y, width, height } = (await place.boundingBox())!;
    const middle = [x + width / 2, y + height / 2] as const;
    if (size === 'desktop') return page.mouse.dblclick(...middle, { delay: 50 });
    await page.touchscreen.tap(...middle);
    await page.touchscreen.tap(...middle);
  };
  // Older Safari says that a finger's click came from a mouse, and counts none.
  if (size === 'phone')
    await page.evaluate(() => {
      // The original getter is fetched before it is replaced, since events other than clicks still
      // need it.
      const { get } = Object.getOwnPropertyDescriptor(PointerEvent.prototype, 'pointerType')!;
      // A function and not an arrow, because `this` has to be the event.
      const pointerType = function (this: PointerEvent) {
        return this.type === 'click' ? 'mouse' : (get!.call(this) as string);
      };
      Object.defineProperty(PointerEvent.prototype, 'pointerType', { get: pointerType });
      Object.defineProperty(UIEvent.prototype, 'detail', { get: () => 1 });
    });
  await page.locator('page-home input[type=search]').fill('lamp');
  await page.locator('page-home').getByRole('button', { name: 'Search', exact: true }).click();
  const hits = page.locator('page-home-fulltext');
  await hits.locator('.hit').nth(3).waitFor();
  // That this opened only one text shows further down, where a single step back must lead to the
  // hits.
  await doubleTap(hits.locator('.hit').nth(3));
  const text = page.locator('page-bible-read');
  await text.locator('.text').first().waitFor();
  await text.locator('.text').first().click();
  // A second tap that counted could take the colour away again or hit what lies beneath the tools.
  await doubleTap(text.getByRole('button', { name: 'Yellow' }));
  await text.locator('hl-1').first().waitFor();
  await text.locator('.tools').waitFor({ state: 'detached' });
  // A browser selects a word on a double click; nothing may stay selected.
  expect(await page.evaluate(() => getSelection()!.toString())).toBe('');
  // The chapters of a book take its place.
  await text.locator('button.title').click();
  const dialog = page.locator('ion-modal');
  // Goes from the chapters back to the list of books.
  await dialog.locator('button.back').click();
  await dialog.locator('button.back').waitFor({ state: 'detached' });
  const cell = dialog.locator('cell-grid button').first();
  const name = await cell.getAttribute('aria-label');
  // The chapters appear where the books were, so a second tap that counted would choose a chapter
  // and leave the list.
  await doubleTap(cell);
  await page.waitForTimeout(300);
  // The button back bears the name of the chosen book, so its chapters are still shown.
  expect((await dialog.locator('button.back').textContent())!.trim()).toBe(name);
  await page.keyboard.press('Escape');
  await dialog.waitFor({ state: 'detached' });
  // Next stays in its place.
  const title = () => text.locator('h1').textContent();
  // The first group takes as much as it can, so a number in front stays with the book: `1 John 3`
  // gives `1 John` and `3`.
  const [, book, chapter] = /(.*) (\d+)/.exec((await title())!)!;
  await doubleTap(text.getByRole('button', { name: 'Next text' }));
  // Here both taps count, as the button does the same thing each time: from chapter 3 to chapter
  // 5.
  await expect.poll(title).toBe(`${book} ${Number(chapter) + 2}`);
  await doubleTap(text.getByRole('button', { name: 'Back' }));
  await text.waitFor({ state: 'hidden' });
  // Time for a second step back to show, which would have left the hits as well.
  await page.waitForTimeout(600);
  expect(await hits.isVisible()).toBe(true);
  // One button starts and stops.
  await reader.openTab('Presenter');
  const presenter = page.locator('page-presenter');
  await presenter.getByRole('button', { name: 'Start', exact: true }).click();
  await page.waitForTimeout(600);
  // The button for Start takes the place of Stop, so a second tap that counted would start it
  // again.
  await doubleTap(presenter.getByRole('button', { name: 'Stop', exact: true }));
  await page.waitForTimeout(600);
  expect(await presenter.getByRole('button', { name: 'Start', exact: true }).count()).toBe(1);
});

test('a link in a text opens in the browser of the system, and the app stays', async () => {
  const opened = join(folder, 'opened');
  // Stands in for the system's command that opens links: it adds the address it is given to a
  // file, one on each line.
  writeFileSync(join(folder, 'xdg-open'), `#!/bin/sh\necho "$1" >> ${opened}\n`, { mode: 0o755 });
  // Must come before the start, because the host takes over the environment when it is spawned.
  // Being first in the path, the folder wins over the system's own command.
  vi.stubEnv('PATH', `${folder}:${process.env['PATH']}`);
  onTestFinished(() => void vi.unstubAllEnvs());
  const { page } = await Reader.start('desktop');
  const address = page.url();
  // The link is put into the home screen by hand, with a space and characters that mean something
  // to a shell.
  await page.evaluate(() => {
    const text = document.createElement('p');
    text.innerHTML = '<a href="https://example.org/a b?c=$(d)">there</a>';
    document.querySelector('page-home .dashboard')!.prepend(text);
  });
  await page.getByText('there', { exact: true }).click();
  // Until the command has run, the file is missing and the poll gets false. The space arrives
  // encoded and `$(d)` unchanged, so no shell has evaluated it, and the single line shows that the
  // link was opened once.
  await expect
    .poll(() => existsSync(opened) && readFileSync(opened, 'utf8'))
    .toBe('https://example.org/a%20b?c=$(d)\n');
  expect(page.url()).toBe(address);
});

test('settings apply at once and are kept', async () => {
  const reader = await Reader.start('desktop');
  const { page } = reader;
  await reader.openTab('Settings');
  await page.getByText('General').click();
  await page.locator('setting-choice.language').click();
  await page.getByRole('radio', { name: 'DE Deutsch' }).click();
  await page.getByRole('button', { name: 'OK', exact: true }).click();
  // The labels change without a restart, and from here on the test looks for German ones.
  await page.getByText('Sprachen', { exact: true }).waitFor();
  expect(await page.locator('html').getAttribute('lang')).toBe('de');

  await page.getByText('Zum Aufklappen').click();
  await page.locator('ion-toggle', { hasText: 'Verlauf' }).click();
  // A sixth section takes the place of the first.
  await page.getByRole('button', { name: 'Verlauf' }).last().waitFor();
  expect(await page.locator('.tab-button:visible').count()).toBe(5);
  // The host needs a moment to store the settings, as it is killed next.
  await page.waitForTimeout(300);

  // Killed, so that only what was stored at the time of the change can come back.
  await reader.restart({ killed: true });
  await reader.page.locator('.tab-button:visible').first().waitFor();
  expect(
    await reader.page.locator('.tab-button:visible').evaluateAll((all) => all.map((tab) => tab.ariaLabel)),
  ).toEqual(['Botschaft', 'K.O.R.', 'Bücher', 'Notizen', 'Verlauf']);
});

test('a section that is tapped while the menu still slides in is not covered by it', async () => {
  const { page } = await Reader.start('android');
  await page.locator('menu-button:visible').click();
  // A dispatched event does not wait until the button stands still, as a click by Playwright
  // would, so it arrives while the menu is moving.
  await page.locator('left-menu').getByRole('button', { name: 'Highlights' }).dispatchEvent('click');
  await page.locator('page-highlights').waitFor();
  // The menu has to close although it had not finished opening.
  await page.locator('ion-menu.show-menu').waitFor({ state: 'detached' });
});
